import { navigate } from '#core/navigation/navigate';
import { type DynamicModalField, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { DiaryEntry } from '#database/rows';
import {
  describeDiaryEntry,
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

/** Unchanged lines are not overwritten, because a colleague may have corrected them while the form was open. */
async function correctReceipt(
  { tableID, dddebrief: openedReceipt }: DiaryEntry,
  changes: Partial<PaymentReceipt>,
): Promise<unknown> {
  const [storedPayment] = await diary.getByTid(tableID);
  const storedReceipt = storedPayment?.dddebrief ?? openedReceipt;
  const editedReceipt = serializeReceipt({ ...parseReceipt(openedReceipt), ...changes }, openedReceipt);
  const mergedReceipt = mergeReceipts(openedReceipt, editedReceipt, storedReceipt);
  return diary.save({
    tableID,
    dddebrief: mergedReceipt,
    ddcompleted: 'Y',
    ddcompletedby: current.user.ccode,
  });
}

function addPayment(jobNumber: string, receipt: PaymentReceipt): Promise<unknown> {
  const user = current.user.ccode;
  return diary.add({
    rpidnumber: jobNumber,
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

async function choosePayment(jobNumber: string) {
  const earlierPayments = await readPayments(jobNumber);
  if (!earlierPayments.length) return NEW_PAYMENT;
  const choices = earlierPayments.map((payment) => {
    const { dddateiso: day, dddebrief: receipt } = payment;
    const { receiptAmount: amount } = parseReceipt(receipt);
    return {
      // Such as "27/12/26 - 250.00 - Payment received from Mr Luc Moreau".
      text: joinWithDashes(dates.display(day), amount && strings.num(amount), describeDiaryEntry(payment)),
      payment,
    };
  });
  return showActionSheet([NEW_PAYMENT, ...choices], 'Payments');
}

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

export async function addReceipt(jobNumber: string): Promise<void> {
  const choice = await choosePayment(jobNumber);
  if (!choice) return;
  const earlierPayment = 'payment' in choice ? choice.payment : undefined;
  const result = await dynamicModal.open<PaymentReceipt>({
    title: 'Enter Receipt Details',
    item: parseReceipt(earlierPayment?.dddebrief),
    draftKey: `receipt ${jobNumber} ${earlierPayment?.tableID ?? ''}`,
    values: Object.entries(fields).map(([name, field]) => ({ ...field, value: name as keyof PaymentReceipt })),
    preSave: (row) => ({ ...row, receiptCardNumber: lastFourDigits(row.receiptCardNumber) }),
    saveOverride(row, _item, changedColumns) {
      if (!earlierPayment) return addPayment(jobNumber, row as PaymentReceipt);
      const changes = Object.fromEntries(changedColumns.map((column) => [column, row[column]]));
      return correctReceipt(earlierPayment, changes);
    },
  });
  const hasReceiptReport = !!getBuffer('dkReport', 'Receipt').value;
  if (result && hasReceiptReport) await navigate.toPage('reports.html?isJob=true&report=Receipt');
}
