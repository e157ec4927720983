import type { Diary } from '#database/rows';
import { translate } from '#session/language/translation';
import { toDecimal, toTwoDecimals } from '#values/money';
import { mergeTextLines } from '#values/text/lines';

/** The lines of a receipt in their order: its label, and what it holds. They are written, read and printed by this list. */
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

const COMMENTS = 'Other Comments:';

/** All that is ever kept of a card's number. */
export const lastFourDigits = (number = ''): string => number.replace(/\D/g, '').slice(-4);

/** The lines above the comments, and these: a comment may well begin with "Amount:". */
export function splitReceipt(debrief: string): [lines: string[], comments: string] {
  const lines = debrief.split(/\r\n?|\n/);
  const found = lines.findIndex((line) => line.startsWith(COMMENTS));
  const end = found < 0 ? lines.length : found;
  return [lines.slice(0, end), lines.slice(end + 1).join('\n')];
}

/** A receipt as the debrief of its diary entry. What the office has written besides in the one `before` stays. */
export function serializeReceipt(receipt: PaymentReceipt, before = ''): string {
  const { receiptAmount, receiptCardNumber } = receipt;
  const written = {
    ...receipt,
    receiptAmount: toDecimal(receiptAmount).isZero() ? receiptAmount : toTwoDecimals(receiptAmount),
    receiptCardNumber: lastFourDigits(receiptCardNumber),
  };
  const isOther = (line: string) => line.trim() && !receiptLines.some(([label]) => line.startsWith(label));
  return [
    ...receiptLines.map(([label, ...fields]) => `${label} ${fields.map((field) => written[field]).join('/')}`),
    ...splitReceipt(before)[0].filter(isOther),
    COMMENTS,
    receipt.receiptComments,
  ].join('\n');
}

export function parseReceipt(debrief = ''): PaymentReceipt {
  const [lines, receiptComments] = splitReceipt(debrief);
  const cells = receiptLines.flatMap(([label, ...fields]) => {
    const text = (lines.findLast((line) => line.startsWith(label)) ?? '').slice(label.length).trim();
    const texts = fields.length > 1 ? text.split('/') : [text];
    return fields.map((field, place) => [field, texts[place] ?? ''] as const);
  });
  const receipt = Object.fromEntries(cells) as Record<Field, string>;
  return { ...receipt, receiptCardNumber: lastFourDigits(receipt.receiptCardNumber), receiptComments };
}

/** What stands for a payment, in the user's language. Its name may have been corrected since it was entered. */
export function describePayment({ dddesc, dddebrief }: Pick<Diary, 'dddesc' | 'dddebrief'>): string {
  const [, client] = /^Payment received from (.*)$/.exec(dddesc) ?? [];
  if (client === undefined) return translate(dddesc);
  return translate('Payment received from %1', parseReceipt(dddebrief).receiptClient || client);
}

export const isReceipt = (debrief: string): boolean => debrief.startsWith(receiptLines[0][0]);

/** A receipt that was corrected here, on top of what others have made of it: each field says what was changed in it. */
export function mergeReceipts(before: string, own: string, theirs: string): string {
  const [known, here, there] = [before, own, theirs].map(parseReceipt) as [
    PaymentReceipt,
    PaymentReceipt,
    PaymentReceipt,
  ];
  const changed = Object.entries(here).filter(([field, text]) => text !== known[field as Field]);
  const receiptComments = mergeTextLines(known.receiptComments, here.receiptComments, there.receiptComments);
  return serializeReceipt({ ...there, ...Object.fromEntries(changed), receiptComments }, theirs);
}
