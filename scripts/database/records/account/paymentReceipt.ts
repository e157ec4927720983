import type { Diary } from '#database/rows';
import { translate } from '#session/language/translation';
import { amount, cents } from '#values/money';

export interface PaymentReceipt {
  receiptUser: string;
  receiptClient: string;
  receiptType: string;
  receiptAmount: string;
  receiptCardNumber: string;
  receiptCardName: string;
  receiptExpMM: string;
  receiptExpYY: string;
  receiptComments: string;
}

/** All that is ever kept of a card's number. */
export const lastFour = (number = ''): string => number.replace(/\D/g, '').slice(-4);

const FIRST = 'Crew Member:';
const COMMENTS = 'Other Comments:';

/** A receipt as the debrief of its diary entry, which the office and the report show as it stands. */
export const toDebrief = (receipt: PaymentReceipt): string =>
  [
    `${FIRST} ${receipt.receiptUser}`,
    `Received From: ${receipt.receiptClient}`,
    `Payment Type: ${receipt.receiptType}`,
    `Amount: ${amount(receipt.receiptAmount).isZero() ? receipt.receiptAmount : cents(receipt.receiptAmount)}`,
    `Credit Card No: ${lastFour(receipt.receiptCardNumber)}`,
    `Credit Card Name: ${receipt.receiptCardName}`,
    `Credit Card Exp: ${receipt.receiptExpMM}/${receipt.receiptExpYY}`,
    COMMENTS,
    receipt.receiptComments,
  ].join('\n');

/** Labels count only above the comments: a comment may well begin with "Amount:". */
export function fromDebrief(debrief = ''): PaymentReceipt {
  const lines = debrief.split('\n');
  const found = lines.findIndex((line) => line.startsWith(COMMENTS));
  const end = found < 0 ? lines.length : found;
  const read = (label: string) =>
    (lines.slice(0, end).findLast((line) => line.startsWith(label)) ?? '').slice(label.length).trim();
  const [, receiptExpMM = '', receiptExpYY = ''] = /^(.*?)\/(.*)$/.exec(read('Credit Card Exp:')) ?? [];
  return {
    receiptUser: read(FIRST),
    receiptClient: read('Received From:'),
    receiptType: read('Payment Type:'),
    receiptAmount: read('Amount:'),
    receiptCardNumber: lastFour(read('Credit Card No:')),
    receiptCardName: read('Credit Card Name:'),
    receiptExpMM,
    receiptExpYY,
    receiptComments: lines.slice(end + 1).join('\n'),
  };
}

/** What stands for a payment, in the user's language. Its name and its amount may have been corrected since it was entered. */
export function paymentText({ dddesc, dddebrief }: Pick<Diary, 'dddesc' | 'dddebrief'>): string {
  const [, client] = /^(?:Payment received from|Paid back to) (.+)$/.exec(dddesc) ?? [];
  if (!client) return translate(dddesc);
  const { receiptAmount, receiptClient } = fromDebrief(dddebrief);
  return translate(Number(receiptAmount) < 0 ? 'Paid back to %1' : 'Payment received from %1', receiptClient || client);
}

/** A payment that was entered in error or given back is corrected to nothing. */
export const isTakenBack = (debrief: string): boolean => /^0*\.?0+$/.test(fromDebrief(debrief).receiptAmount);

export const isReceipt = (debrief: string): boolean => debrief.startsWith(FIRST);

/** Two corrections of one receipt: each field says what was changed in it, on either side. */
export function mergeReceipts(before: string, own: string, theirs: string): string {
  const [known, here] = [before, own].map(fromDebrief) as [PaymentReceipt, PaymentReceipt];
  const changed = Object.entries(here).filter(([field, text]) => text !== known[field as keyof PaymentReceipt]);
  return toDebrief({ ...fromDebrief(theirs), ...Object.fromEntries(changed) });
}
