import { receiptLines, splitReceipt } from '#records/account/paymentReceipt';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

/** How the fields of a receipt are printed that aren't printed as they are stored. */
const formatters: Partial<Record<string, (text: string) => string>> = {
  receiptType: (type) => translate(type),
  receiptAmount: (amount) => strings.num(amount),
  // Receipts from older versions may contain the whole card number. Only its last four digits are printed.
  receiptCardNumber: (number) => number.replace(/\d(?=(\D*\d){4})/g, '*'),
};

/**
 * Returns the text of a payment's receipt for the customer, from the debrief of its diary entry. Blank fields are left
 * out, and so is the security code (CCV) that older versions have stored.
 */
export function formatReceipt(debrief: string): string {
  const [lines, comments] = splitReceipt(debrief);
  const printedLines = lines.flatMap((line) => {
    const [label, field] = receiptLines.find(([fieldLabel]) => line.startsWith(fieldLabel)) ?? [];
    if (!label) return line.startsWith('Credit Card CCV:') ? [] : line;
    const value = line.slice(label.length).trim();
    // A blank expiry date is stored as "/".
    if (!value.replace('/', '')) return [];
    return `${translate(label)} ${formatters[field!]?.(value) ?? value}`;
  });
  const printedComments = comments.trim() ? [translate('Other Comments:'), comments] : [];
  return [...printedLines, ...printedComments].join('\n').trim();
}
