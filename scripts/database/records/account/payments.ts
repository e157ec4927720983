import type { Decimal } from 'decimal.js';
import type { Custinvh, Diary } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { amount, cents, sum } from '#values/money';
import { diary } from '../diary/diary';
import { custinvd } from './custinvd';
import { custinvh } from './custinvh';
import { paidOf, withPaid } from './paid';
import { fromDebrief } from './paymentReceipt';

/** The payments that were taken for a job, in the order of the diary. */
export const paymentsOf = async (rpidnumber: string) => (rpidnumber ? diary.get({ rpidnumber, type: 'Payment' }) : []);

const takenIn = (payments: readonly Diary[]) =>
  sum(payments.map(({ dddebrief }) => amount(fromDebrief(dddebrief).receiptAmount)));

/**
 * What was taken for a job and stands on none of its invoices yet. The office books a payment only some time after it has
 * come there, and then the invoices say something new. So it is kept what it had by then of what was taken: for as long as
 * they say the same, the rest counts beside them.
 */
async function unbooked(rpidnumber: string, invoices: readonly Custinvh[]): Promise<Decimal> {
  const payments = await paymentsOf(rpidnumber);
  const paid = cents(sum(invoices.map(paidOf)));
  const key = `payments/${current.sync.username}/${rpidnumber}`;
  let [before, booked] = (storage.get(key) ?? '0.00 0.00').split(' ') as [string, string];
  if (before !== paid) {
    booked = cents(takenIn(payments.filter(({ ddid }) => ddid)));
    storage.set(key, `${paid} ${booked}`);
  }
  return takenIn(payments).minus(booked);
}

/** To be called with the entries of the diary that come in, before they are stored: a payment is news to the invoices here. */
export async function expectPayments(entries: readonly Partial<Record<string, unknown>>[]): Promise<void> {
  const jobs = new Set(entries.flatMap((one) => (one.ddtype === 'Payment' ? String(one.rpidnumber) : [])));
  for (const rpidnumber of jobs) await unbooked(rpidnumber, await custinvh.get({ rpidnumber }));
}

/** The open invoices of a job in their order, with all that was paid, whether or not the office has booked it. */
export async function openInvoices(rpidnumber: string): Promise<Custinvh[]> {
  const [all, charges] = await Promise.all([custinvh.get({ rpidnumber }), custinvd.get({ rpidnumber })]);
  const open = all.filter(({ cihupdated }) => cihupdated === 'N').sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return withPaid(open, charges, await unbooked(rpidnumber, all));
}
