import { database } from '#database/database';
import type { Custinvh } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { diary } from '../diary/diary';
import { custinvd } from './custinvd';
import { custinvh } from './custinvh';
import { amountPaidOf, distributePayments, type Payment } from './paid';
import { parseReceipt } from './paymentReceipt';

/** The payments that were taken for a job, in the order of the diary. */
export const readPayments = async (rp: string) => (rp ? diary.get({ rp, type: 'Payment' }) : []);

/** What the office has of the entries whose correction still waits here, by row id. */
async function beforeCorrection(): Promise<Map<number, string>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, nullif(sbefore, '') ->> '$.dddebrief[#-1]' AS debrief FROM Sync
    WHERE stable = 'Diary' AND sstatus = 'M' AND debrief IS NOT NULL ORDER BY tableID DESC`;
  const corrected = await database.qp<{ id: number; debrief: string }>({ query });
  return new Map(corrected.map(({ id, debrief }) => [id, debrief]));
}

/**
 * What was taken for a job and stands on none of its invoices yet. The office books a payment only some time after it has
 * come there, and then the invoices say something new. So it is kept what it had by then of each payment, by its key: for
 * as long as they say the same, the rest counts beside them.
 */
async function unbooked(rp: string, invoices: readonly Custinvh[]): Promise<Payment[]> {
  const payments = await readPayments(rp);
  const paid = toTwoDecimals(sum(invoices.map(amountPaidOf)));
  const key = `booked/${current.sync.username}/${rp}`;
  let [before, booked]: [string, [ddid: string, amount: string][]] = JSON.parse(storage.get(key) ?? '["0.00",[]]');
  if (before !== paid) {
    const earlier = await beforeCorrection();
    booked = payments.flatMap(({ tableID, ddid, dddebrief }) =>
      ddid ? [[ddid, parseReceipt(earlier.get(tableID) ?? dddebrief).receiptAmount]] : [],
    );
    storage.set(key, JSON.stringify([paid, booked]));
  }
  const taken = payments.map(({ ddid, dddebrief }) => {
    const { receiptClient: payer, receiptAmount } = parseReceipt(dddebrief);
    return { ddid, payer, paid: toDecimal(receiptAmount) };
  });
  const payerOf = (ddid: string) => taken.find((one) => one.ddid === ddid)?.payer ?? '';
  return [...taken, ...booked.map(([ddid, held]) => ({ payer: payerOf(ddid), paid: toDecimal(held).neg() }))];
}

/** To be called with the entries of the diary that come in, before they are stored: a payment is news to the invoices here. */
export async function recordPaymentsBeforeUpdate(entries: readonly Partial<Record<string, unknown>>[]): Promise<void> {
  const jobs = new Set(entries.flatMap((one) => (one.ddtype === 'Payment' ? String(one.rpidnumber) : [])));
  for (const rp of jobs) await unbooked(rp, await custinvh.get({ rp }));
}

/** The open invoices of a job in their order, with all that was paid, whether or not the office has booked it. */
export async function readOpenInvoices(rp: string): Promise<Custinvh[]> {
  const [all, charges] = await Promise.all([custinvh.get({ rp }), custinvd.get({ rp })]);
  const open = all.filter(({ cihupdated }) => cihupdated === 'N').sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return distributePayments(open, charges, await unbooked(rp, all));
}
