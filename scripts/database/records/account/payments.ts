import { Decimal } from 'decimal.js';
import { database } from '#database/database';
import type { Custinvd, Custinvh } from '#database/rows';
import { amount, cents, sum } from '#values/money';
import { diary } from '../diary/diary';
import { fromDebrief } from './paymentReceipt';

/** The payments that were taken for a job, in the order of the diary. */
export const paymentsOf = async (rpidnumber: string) => (rpidnumber ? diary.get({ rpidnumber, type: 'Payment' }) : []);

/** The payments of a job that wait to be sent: as new ones, or as corrections. */
async function waitingPayments(job: string, status: 'A' | 'M') {
  const [payments, waiting] = await Promise.all([
    paymentsOf(job),
    database.q({
      table: 'Sync',
      conditions: [
        { name: 'stable', op: 'key', val: 'Diary' },
        { name: 'sstatus', op: 'key', val: status },
      ],
    }),
  ]);
  const ids = new Set(waiting.map(({ sid }) => Number(sid)));
  return payments.filter(({ tableID }) => ids.has(tableID));
}

/** What was taken here and has not reached the office yet: its invoices can't know of it. */
const unsentOf = async (job: string): Promise<Decimal> =>
  sum((await waitingPayments(job, 'A')).map(({ dddebrief }) => fromDebrief(dddebrief).receiptAmount));

/** Whether the invoices still hold the earlier amount of a payment that was corrected here. */
export async function isCorrectionWaiting(job: string): Promise<boolean> {
  const [added, corrected] = await Promise.all([waitingPayments(job, 'A'), waitingPayments(job, 'M')]);
  return corrected.some(({ tableID }) => !added.some((one) => one.tableID === tableID));
}

type Paid = Pick<Custinvh, 'cihdeposit' | 'cihreceipt'>;

/** A receipt of the office includes the deposit. */
export const paidOf = ({ cihreceipt, cihdeposit }: Paid): string =>
  amount(cihreceipt).gt(0) ? cihreceipt : cihdeposit;

/** The invoices with the payments that the office has not heard of yet: each gets what is due on it, the last the rest. */
export async function withPayments(
  job: string,
  invoices: readonly Custinvh[],
  lines: readonly Pick<Custinvd, 'ciinv' | 'cidvalue'>[],
): Promise<Custinvh[]> {
  let left = await unsentOf(job);
  return invoices.map((invoice, place) => {
    const { ciinv, cihdeposit, cihreceipt } = invoice;
    const value = sum(lines.filter((line) => line.ciinv === ciinv).map(({ cidvalue }) => cidvalue));
    const due = value.minus(amount(paidOf(invoice)));
    const share = place === invoices.length - 1 ? left : Decimal.min(left, Decimal.max(0, due));
    left = left.minus(share);
    if (share.isZero()) return invoice;
    const more = (paid: string) => cents(share.plus(amount(paid)));
    return { ...invoice, cihdeposit: more(cihdeposit), cihreceipt: amount(cihreceipt).gt(0) ? more(cihreceipt) : '' };
  });
}
