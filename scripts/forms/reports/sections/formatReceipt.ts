import { receiptLines, splitReceipt } from '#records/account/paymentReceipt';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

/** Functions that format some fields of a receipt. All other fields are printed as they are stored. */
const formatters: Partial<Record<string, (text: string) => string>> = {
  receiptType: (type) => translate(type),
  receiptAmount: (amount) => strings.num(amount),
  // Receipts from older versions may contain the whole card number. Only its last four digits are printed.
  receiptCardNumber: (number) => number.replace(/\d(?=(\D*\d){4})/g, '*'),
};

/**
 * Returns the receipt of a payment as a text for the customer. The receipt is stored in the debrief of the payment's
 * diary entry. Blank fields are left out, and also the security code (CCV) that older versions of the app have stored.
 */
export function formatReceipt(debrief: string): string {
  const [lines, comments] = splitReceipt(debrief);
  const printedLines = lines.flatMap((line) => {
    const [label, field] = receiptLines.find(([fieldLabel]) => line.startsWith(fieldLabel)) ?? [];
    if (!label) {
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
