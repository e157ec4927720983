import { receiptLines, splitReceipt } from '#records/account/paymentReceipt';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const formatters: Partial<Record<string, (text: string) => string>> = {
  receiptType: (type) => translate(type),
  receiptAmount: (amount) => strings.num(amount),
  // Receipts from older versions may contain the whole card number. Only its last four digits are printed.
  receiptCardNumber: (number) => number.replace(/\d(?=(\D*\d){4})/g, '*'),
};

export function formatReceipt(debrief: string): string {
  const [lines, comments] = splitReceipt(debrief);
  const printedLines = lines.flatMap((line) => {
    const [label, field] = receiptLines.find(([fieldLabel]) => line.startsWith(fieldLabel)) ?? [];
    if (!label) {
      // Older versions of the app have stored the security code, which isn't printed.
      const isSecurityCode = line.startsWith('Credit Card CCV:');
      return isSecurityCode ? [] : line;
    }
    const value = line.slice(label.length).trim();
    // A blank expiry date is stored as "/".
    const isBlank = !value.replace('/', '');
    if (isBlank) return [];
    return `${translate(label)} ${formatters[field!]?.(value) ?? value}`;
  });
  const printedComments = comments.trim() ? [translate('Other Comments:'), comments] : [];
  return [...printedLines, ...printedComments].join('\n').trim();
}
