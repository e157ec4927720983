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

/** Returns the diary entries of the payments that crews have received for a job. */
export const readPayments = async (jobNumber: string) =>
  jobNumber ? diary.get({ rp: jobNumber, type: 'Payment' }) : [];

/**
 * Returns the debriefs of diary entries as the office has them, if a correction isn't sent yet. The keys are the row
 * ids. The change log keeps the office's value in `sbefore`.
 */
async function readDebriefsBeforeCorrection(): Promise<Map<number, string>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, nullif(sbefore, '') ->> '$.dddebrief[#-1]' AS debrief FROM Sync
    WHERE stable = 'Diary' AND sstatus = 'M' AND debrief IS NOT NULL ORDER BY tableID DESC`;
  const correctedEntries = await database.qp<{ id: number; debrief: string }>({ query });
  return new Map(correctedEntries.map(({ id, debrief }) => [id, debrief]));
}

/**
 * Returns the payments of a job that its invoices don't include yet.
 *
 * The office adds a payment to an invoice some time after it has received it. Nothing says which payments are included,
 * but the paid amount of the invoices changes. So whenever it changes, this function stores all payments that the
 * office has at that time. Until the next change, they count as included. They are returned as negative amounts, so
 * that only the difference remains.
 */
async function readUnbookedPayments(jobNumber: string, invoices: readonly Custinvh[]): Promise<Payment[]> {
  const entries = await readPayments(jobNumber);
  const paidOnInvoices = toTwoDecimals(sum(invoices.map(amountPaidOf)));
  const storageKey = `booked/${current.sync.username}/${jobNumber}`;
  let [storedAmount, bookedPayments]: [string, [entryId: string, amount: string][]] = JSON.parse(
    storage.get(storageKey) ?? '["0.00",[]]',
  );
  if (storedAmount !== paidOnInvoices) {
    const debriefsInOffice = await readDebriefsBeforeCorrection();
    // An entry without an id isn't sent yet, so the office can't have included its payment.
    bookedPayments = entries.flatMap(({ tableID, ddid, dddebrief }) =>
      ddid ? [[ddid, parseReceipt(debriefsInOffice.get(tableID) ?? dddebrief).receiptAmount]] : [],
    );
    storage.set(storageKey, JSON.stringify([paidOnInvoices, bookedPayments]));
  }
  const payments = entries.map(({ ddid, dddebrief }) => {
    const { receiptClient: payer, receiptAmount } = parseReceipt(dddebrief);
    return { ddid, payer, amount: toDecimal(receiptAmount) };
  });
  const payerOf = (entryId: string) => payments.find(({ ddid }) => ddid === entryId)?.payer ?? '';
  return [
    ...payments,
    ...bookedPayments.map(([entryId, amount]) => ({ payer: payerOf(entryId), amount: toDecimal(amount).neg() })),
  ];
}

/**
 * Prepares for diary entries that the office has sent, and has to be called before they are stored. It stores which
 * payments the invoices include at this time, because they don't include the new ones.
 */
export async function recordPaymentsBeforeUpdate(entries: readonly Partial<Record<string, unknown>>[]): Promise<void> {
  const jobNumbers = new Set(entries.flatMap((entry) => (entry.ddtype === 'Payment' ? String(entry.rpidnumber) : [])));
  for (const jobNumber of jobNumbers) await readUnbookedPayments(jobNumber, await custinvh.get({ rp: jobNumber }));
}

/** Returns the open invoices of a job. They include all payments, even those that the office hasn't added yet. */
export async function readOpenInvoices(jobNumber: string): Promise<Custinvh[]> {
  const [invoices, charges] = await Promise.all([custinvh.get({ rp: jobNumber }), custinvd.get({ rp: jobNumber })]);
  const openInvoices = invoices
    .filter(({ cihupdated }) => cihupdated === 'N')
    .sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return distributePayments(openInvoices, charges, await readUnbookedPayments(jobNumber, invoices));
}
