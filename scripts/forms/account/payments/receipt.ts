import { navigate } from '#core/navigation/navigate';
import { type DynamicModalField, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { choose } from '#core/view/dialogs/actionSheet';
import type { Diary } from '#database/rows';
import {
  describePayment,
  lastFourDigits,
  mergeReceipts,
  type PaymentReceipt,
  parseReceipt,
  serializeReceipt,
} from '#records/account/paymentReceipt';
import { readPayments } from '#records/account/payments';
import { diary } from '#records/diary/diary';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { joinWithDashes } from '#values/text/strings';
import { digitsField, expiryFields, payMethodField } from './cardFields';

/* A payment is stored as a diary entry. The text of its receipt is the debrief of that entry. */

/**
 * Saves the user's changes to the receipt of an earlier payment. Only these are written, because somebody may have
 * corrected other lines of the receipt while the form was open.
 */
async function correctReceipt(
  { tableID, dddebrief: openedReceipt }: Diary,
  changes: Partial<PaymentReceipt>,
): Promise<unknown> {
  const [storedPayment] = await diary.getByTid(tableID);
  const editedReceipt = serializeReceipt({ ...parseReceipt(openedReceipt), ...changes }, openedReceipt);
  const dddebrief = mergeReceipts(openedReceipt, editedReceipt, storedPayment?.dddebrief ?? openedReceipt);
  return diary.save({ tableID, dddebrief, ddcompleted: 'Y', ddcompletedby: current.user.ccode });
}

/** Stores a new payment as a completed diary entry of today. */
function addPayment(rpidnumber: string, receipt: PaymentReceipt): Promise<unknown> {
  const user = current.user.ccode;
  return diary.add({
    rpidnumber,
    type: 'Payment',
    desc: `Payment received from ${receipt.receiptClient}`,
    debrief: serializeReceipt(receipt),
    date: dates.toLong(),
    dateIso: dates.toIso(),
    time: dates.toShortTime(),
    completed: 'Y',
    completedby: user,
    assigned: user,
  });
}

const NEW_PAYMENT = { text: 'New Payment', icon: 'plus', primary: true };

/**
 * Asks whether the user wants to enter a new payment or to correct an earlier one. If the job has no payments yet, it
 * is a new one without a question. Returns undefined if the user cancels.
 */
async function choosePayment(jobNumber: string) {
  const earlierPayments = (await readPayments(jobNumber)).map((payment) => {
    const { receiptAmount: amount } = parseReceipt(payment.dddebrief);
    return {
      text: joinWithDashes(dates.display(payment.dddateiso), amount && strings.num(amount), describePayment(payment)),
      payment,
    };
  });
  return earlierPayments.length ? choose([NEW_PAYMENT, ...earlierPayments], 'Payments') : NEW_PAYMENT;
}

/** The fields of the form, in their order. */
const fields: Record<keyof PaymentReceipt, DynamicModalField<PaymentReceipt>> = {
  receiptUser: { text: 'Crew Member' },
  receiptClient: { text: 'Received From' },
  receiptAmount: { text: 'Amount', type: 'number' },
  receiptType: { text: 'Type', ...payMethodField },
  receiptCardNumber: { text: 'Card Number', ...digitsField },
  receiptCardName: { text: 'Card Name' },
  ...expiryFields,
  receiptComments: { text: 'Comments', type: 'area' },
};

/**
 * Opens the form for a payment that the crew has received, and then the receipt for the customer if the company has
 * one.
 */
export async function addReceipt(jobNumber: string): Promise<void> {
  const choice = await choosePayment(jobNumber);
  if (!choice) return;
  const earlierPayment = 'payment' in choice ? choice.payment : undefined;
  const result = await dynamicModal.open<PaymentReceipt>({
    title: 'Enter Receipt Details',
    item: parseReceipt(earlierPayment?.dddebrief),
    draftKey: `receipt ${jobNumber} ${earlierPayment?.tableID ?? ''}`,
    values: Object.entries(fields).map(([value, field]) => ({ ...field, value: value as keyof PaymentReceipt })),
    preSave: (row) => ({ ...row, receiptCardNumber: lastFourDigits(row.receiptCardNumber) }),
    saveOverride: (row, _item, changedColumns) =>
      earlierPayment
        ? correctReceipt(earlierPayment, Object.fromEntries(changedColumns.map((column) => [column, row[column]])))
        : addPayment(jobNumber, row as PaymentReceipt),
  });
  const hasReceiptReport = !!getBuffer('dkReport', 'Receipt').value;
  if (result && hasReceiptReport) await navigate.toPage('reports.html?isJob=true&report=Receipt');
}
