import { receiptLines, splitReceipt } from '#records/account/paymentReceipt';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const shown: Partial<Record<string, (text: string) => string>> = {
  receiptType: (type) => translate(type),
  receiptAmount: (amount) => strings.num(amount),
  // Old ones may hold the whole number.
  receiptCardNumber: (number) => number.replace(/\d(?=(\D*\d){4})/g, '*'),
};

/** A payment's debrief for the customer's eyes, without what was left blank and the security code of an old card. */
export function formatReceipt(debrief: string): string {
  const [lines, comments] = splitReceipt(debrief);
  const printed = lines.flatMap((line) => {
    const [label, field] = receiptLines.find(([one]) => line.startsWith(one)) ?? [];
    if (!label) return line.startsWith('Credit Card CCV:') ? [] : line;
    const text = line.slice(label.length).trim();
    if (!text.replace('/', '')) return [];
    return `${translate(label)} ${shown[field!]?.(text) ?? text}`;
  });
  return [...printed, ...(comments.trim() ? [translate('Other Comments:'), comments] : [])].join('\n').trim();
}
