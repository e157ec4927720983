import { navigate } from '#core/navigation/navigate';
import { clientName } from '#core/summary/jobValues';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { choose } from '#core/view/layers/actionSheet';
import type { Diary } from '#database/rows';
import { fromDebrief, lastFour, type PaymentReceipt, paymentText, toDebrief } from '#records/account/paymentReceipt';
import { paymentsOf } from '#records/account/payments';
import { diary } from '#records/diary/diary';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { amount } from '#values/money';
import { dashed } from '#values/text/strings';
import { digits, expiryFields, payMethod } from './cardFields';

/** Of an earlier payment only what the user has changed: somebody may have corrected the rest while the form was open. */
async function correctReceipt({ tableID }: Diary, changes: Partial<PaymentReceipt>): Promise<unknown> {
  const [now] = await diary.getByTid(tableID);
  const dddebrief = toDebrief({ ...fromDebrief(now?.dddebrief), ...changes });
  return diary.save({ tableID, dddebrief, ddcompleted: 'Y', ddcompletedby: current.user.ccode });
}

function addPayment(rpidnumber: string, receipt: PaymentReceipt): Promise<unknown> {
  const [debrief, user] = [toDebrief(receipt), current.user.ccode];
  return diary.add({
    rpidnumber,
    type: 'Payment',
    desc: `${amount(receipt.receiptAmount).lt(0) ? 'Paid back to' : 'Payment received from'} ${receipt.receiptClient}`,
    debrief,
    date: dates.toLong(),
    dateIso: dates.toIso(),
    time: dates.toShortTime(),
    completed: 'Y',
    completedby: user,
    assigned: user,
  });
}

const NEW = { text: 'New Payment', icon: 'plus', primary: true };

/** Each payment stands by itself: an earlier one is changed only when the user picks it. */
async function choosePayment(job: string) {
  const earlier = (await paymentsOf(job)).map((payment) => {
    const { receiptAmount } = fromDebrief(payment.dddebrief);
    return {
      text: dashed(dates.display(payment.dddateiso), receiptAmount && strings.num(receiptAmount), paymentText(payment)),
      payment,
    };
  });
  return earlier.length ? choose([NEW, ...earlier], 'Payments') : NEW;
}

/** Asks for a payment; what is due is proposed. */
export async function addReceipt(job: string, due: string): Promise<void> {
  const chosen = await choosePayment(job);
  if (!chosen) return;
  const earlier = 'payment' in chosen ? chosen.payment : undefined;
  const proposed = {
    ...fromDebrief(),
    receiptUser: current.user.cdesc,
    receiptClient: clientName(current.removal),
    receiptAmount: due,
  };
  const answer = await dynamicModal.open<PaymentReceipt>({
    title: 'Enter Receipt Details',
    item: earlier ? fromDebrief(earlier.dddebrief) : proposed,
    keptAs: `receipt ${job} ${earlier?.tableID ?? ''}`,
    values: [
      { text: 'Crew Member', value: 'receiptUser' },
      { text: 'Received From', value: 'receiptClient' },
      { text: 'Amount', value: 'receiptAmount', type: 'number', allowNegative: true },
      { text: 'Type', value: 'receiptType', ...payMethod },
      { text: 'Card Number', value: 'receiptCardNumber', ...digits },
      { text: 'Card Name', value: 'receiptCardName' },
      ...expiryFields,
      { text: 'Comments', value: 'receiptComments', type: 'area' },
    ],
    preSave: (row) => ({ ...row, receiptCardNumber: lastFour(row.receiptCardNumber) }),
    saveOverride: (row, _item, changed) =>
      earlier
        ? correctReceipt(earlier, Object.fromEntries(changed.map((name) => [name, row[name]])))
        : addPayment(job, row as PaymentReceipt),
  });
  if (answer && getBuffer('dkReport', 'Receipt').value) await navigate.toPage('reports.html?isJob=true&report=Receipt');
}
