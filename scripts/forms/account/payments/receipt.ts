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

/** Of an earlier payment only what the user has changed: somebody may have corrected the rest while the form was open. */
async function correctReceipt(
  { tableID, dddebrief: before }: Diary,
  changes: Partial<PaymentReceipt>,
): Promise<unknown> {
  const [now] = await diary.getByTid(tableID);
  const own = serializeReceipt({ ...parseReceipt(before), ...changes }, before);
  const dddebrief = mergeReceipts(before, own, now?.dddebrief ?? before);
  return diary.save({ tableID, dddebrief, ddcompleted: 'Y', ddcompletedby: current.user.ccode });
}

function addPayment(rpidnumber: string, receipt: PaymentReceipt): Promise<unknown> {
  const [debrief, user] = [serializeReceipt(receipt), current.user.ccode];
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

const NEW = { text: 'New Payment', icon: 'plus', primary: true };

/** Each payment stands by itself: an earlier one is changed only when the user picks it. */
async function choosePayment(job: string) {
  const earlier = (await readPayments(job)).map((payment) => {
    const { receiptAmount } = parseReceipt(payment.dddebrief);
    return {
      text: joinWithDashes(
        dates.display(payment.dddateiso),
        receiptAmount && strings.num(receiptAmount),
        describePayment(payment),
      ),
      payment,
    };
  });
  return earlier.length ? choose([NEW, ...earlier], 'Payments') : NEW;
}

/** In the order of the form. */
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

export async function addReceipt(job: string): Promise<void> {
  const chosen = await choosePayment(job);
  if (!chosen) return;
  const earlier = 'payment' in chosen ? chosen.payment : undefined;
  const answer = await dynamicModal.open<PaymentReceipt>({
    title: 'Enter Receipt Details',
    item: parseReceipt(earlier?.dddebrief),
    draftKey: `receipt ${job} ${earlier?.tableID ?? ''}`,
    values: Object.entries(fields).map(([value, field]) => ({ ...field, value: value as keyof PaymentReceipt })),
    preSave: (row) => ({ ...row, receiptCardNumber: lastFourDigits(row.receiptCardNumber) }),
    saveOverride: (row, _item, changed) =>
      earlier
        ? correctReceipt(earlier, Object.fromEntries(changed.map((name) => [name, row[name]])))
        : addPayment(job, row as PaymentReceipt),
  });
  if (answer && getBuffer('dkReport', 'Receipt').value) await navigate.toPage('reports.html?isJob=true&report=Receipt');
}
