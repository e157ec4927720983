import type { DiaryEntry } from '#database/rows';
import { translate } from '#session/language/translation';
import { toDecimal, toTwoDecimals } from '#values/money';
import { mergeTextLines } from '#values/text/lines';

/*
 * When a crew takes a payment, the receipt is stored as text in the debrief of a diary entry. Each value has a line,
 * such as "Amount: 50.00". The comments are at the end.
 */

/** The lines of a receipt in their order, each with its label and its fields. Two fields are separated by a slash. */
export const receiptLines = [
  ['Crew Member:', 'receiptUser'],
  ['Received From:', 'receiptClient'],
  ['Payment Type:', 'receiptType'],
  ['Amount:', 'receiptAmount'],
  ['Credit Card No:', 'receiptCardNumber'],
  ['Credit Card Name:', 'receiptCardName'],
  ['Credit Card Exp:', 'receiptExpMM', 'receiptExpYY'],
] as const;

type Field = Exclude<(typeof receiptLines)[number][number], `${string}:`>;

export type PaymentReceipt = Record<Field | 'receiptComments', string>;

const COMMENTS_LABEL = 'Other Comments:';

/** Returns the last four digits of a credit card number. The app never stores the whole number. */
export const lastFourDigits = (number = ''): string => number.replace(/\D/g, '').slice(-4);

/**
 * Splits a receipt into its lines and the comments below them. The comments may also contain a line such as "Amount:".
 */
export function splitReceipt(debrief: string): [lines: string[], comments: string] {
  const lines = debrief.split(/\r\n?|\n/);
  const labelIndex = lines.findIndex((line) => line.startsWith(COMMENTS_LABEL));
  const end = labelIndex < 0 ? lines.length : labelIndex;
  return [lines.slice(0, end), lines.slice(end + 1).join('\n')];
}

/**
 * Returns the receipt of a payment as a text with one line for each value, such as "Amount: 50.00". If the user has
 * corrected the receipt, `previousText` is the old text. Lines that the office has added there are kept.
 */
export function serializeReceipt(receipt: PaymentReceipt, previousText = ''): string {
  const { receiptAmount, receiptCardNumber } = receipt;
  const values = {
    ...receipt,
    receiptAmount: toDecimal(receiptAmount).isZero() ? receiptAmount : toTwoDecimals(receiptAmount),
    receiptCardNumber: lastFourDigits(receiptCardNumber),
  };
  const isAddedByOffice = (line: string) => line.trim() && !receiptLines.some(([label]) => line.startsWith(label));
  return [
    ...receiptLines.map(([label, ...fields]) => `${label} ${fields.map((field) => values[field]).join('/')}`),
    ...splitReceipt(previousText)[0].filter(isAddedByOffice), // [0] are the lines above the comments
    COMMENTS_LABEL,
    receipt.receiptComments,
  ].join('\n');
}

/** Returns the values of a receipt, which is stored as text in the debrief of a diary entry. */
export function parseReceipt(debrief = ''): PaymentReceipt {
  const [lines, receiptComments] = splitReceipt(debrief);
  const values = receiptLines.flatMap(([label, ...fields]) => {
    const text = (lines.findLast((line) => line.startsWith(label)) ?? '').slice(label.length).trim();
    const texts = fields.length > 1 ? text.split('/') : [text];
    return fields.map((field, index) => [field, texts[index] ?? ''] as const);
  });
  const receipt = Object.fromEntries(values) as Record<Field, string>;
  return { ...receipt, receiptCardNumber: lastFourDigits(receipt.receiptCardNumber), receiptComments };
}

/**
 * Returns the description of a payment in the user's language, such as "Payment received from Mr Luc Moreau". The name
 * is taken from the receipt, because it may have been corrected there.
 */
export function describeDiaryEntry({ dddesc, dddebrief }: Pick<DiaryEntry, 'dddesc' | 'dddebrief'>): string {
  const [, payer] = /^Payment received from (.*)$/.exec(dddesc) ?? [];
  if (payer === undefined) return translate(dddesc);
  return translate('Payment received from %1', parseReceipt(dddebrief).receiptClient || payer);
}

export const isReceipt = (debrief: string): boolean => debrief.startsWith(receiptLines[0][0]);

/**
 * Merges two versions of a payment receipt. Fields that were changed on this device keep their local values. All other
 * fields get the values of the server (`remote`). `base` is the version before both changes.
 */
export function mergeReceipts(base: string, local: string, remote: string): string {
  const [baseReceipt, localReceipt, remoteReceipt] = [base, local, remote].map(parseReceipt) as [
    PaymentReceipt,
    PaymentReceipt,
    PaymentReceipt,
  ];
  const localChanges = Object.entries(localReceipt).filter(([field, text]) => text !== baseReceipt[field as Field]);
  const receiptComments = mergeTextLines(
    baseReceipt.receiptComments,
    localReceipt.receiptComments,
    remoteReceipt.receiptComments,
  );
  return serializeReceipt({ ...remoteReceipt, ...Object.fromEntries(localChanges), receiptComments }, remote);
}
