import { navigate } from '#core/navigation/navigate';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { diary } from '#records/diary/diary';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { digits, expiryFields, payMethod } from './cardFields';
import { fromDebrief, lastFour, type PaymentReceipt, toDebrief } from './paymentReceipt';

const paymentOf = async (rpidnumber: string) => (await diary.get({ rpidnumber, type: 'Payment' }))[0];

async function saveReceipt(rpidnumber: string, receipt: PaymentReceipt): Promise<unknown> {
  const [debrief, user] = [toDebrief(receipt), current.user.ccode];
  const tableID = (await paymentOf(rpidnumber))?.tableID;
  if (tableID) return diary.save({ tableID, dddebrief: debrief, ddcompleted: 'Y', ddcompletedby: user });
  return diary.add({
    rpidnumber,
    type: 'Payment',
    desc: `Payment received from ${receipt.receiptClient}`,
    debrief,
    date: dates.toLong(),
    dateIso: dates.toIso(),
    time: dates.toShortTime(),
    completed: 'Y',
    completedby: user,
    assigned: user,
  });
}

/** A job has one receipt: the form opens on what was entered last. */
export async function addReceipt(job: string): Promise<void> {
  const answer = await dynamicModal.open<PaymentReceipt>({
    title: 'Enter Receipt Details',
    item: fromDebrief((await paymentOf(job))?.dddebrief),
    values: [
      { text: 'Crew Member', value: 'receiptUser' },
      { text: 'Received From', value: 'receiptClient' },
      { text: 'Amount', value: 'receiptAmount', type: 'number' },
      { text: 'Type', value: 'receiptType', ...payMethod },
      { text: 'Card Number', value: 'receiptCardNumber', ...digits },
      { text: 'Card Name', value: 'receiptCardName' },
      ...expiryFields,
      { text: 'Comments', value: 'receiptComments', type: 'area' },
    ],
    preSave: (row) => ({ ...row, receiptCardNumber: lastFour(row.receiptCardNumber) }),
    saveOverride: (row) => saveReceipt(job, row as PaymentReceipt),
  });
  if (answer && getBuffer('dkReport', 'Receipt').value) await navigate.toPage('reports.html?isJob=true&report=Receipt');
}
