import { database } from '#database/database';
import type { InvoiceHeader } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { diary } from '../diary/diary';
import { custinvd } from './custinvd';
import { custinvh } from './custinvh';
import { amountPaidOf, distributePayments, type Payment } from './paid';
import { parseReceipt } from './paymentReceipt';

/** Returns the payments that crews have received for a job. Each is a diary entry. */
export const readPayments = async (jobNumber: string) =>
  jobNumber ? diary.get({ rp: jobNumber, type: 'Payment' }) : [];

/**
 * Returns the receipts of payments (the debriefs of their diary entries) that the user has corrected, if the correction
 * isn't sent yet. The returned texts are those from before the correction, which the server still has. They are read
 * from the change log. The keys are the row IDs of the diary entries.
 */
async function readDebriefsBeforeCorrection(): Promise<Map<number, string>> {
  const query = `SELECT CAST(sid AS INTEGER) AS entryId, nullif(sbefore, '') ->> '$.dddebrief[#-1]' AS debrief FROM Sync
    WHERE stable = 'Diary' AND sstatus = 'M' AND debrief IS NOT NULL ORDER BY tableID DESC`;
  const correctedEntries = await database.qp<{ entryId: number; debrief: string }>({ query });
  return new Map(correctedEntries.map(({ entryId, debrief }) => [entryId, debrief]));
}

/**
 * Returns the payments of a job that its invoices don't include yet.
 *
 * The office adds a received payment to an invoice some time later. The app can't see which payments are included, only
 * that the paid amount of the invoices has changed. Whenever this happens, this function stores which payments the
 * server has at that time. These count as included ("booked") until the paid amount changes again. They are also
 * returned as negative amounts, which cancel them out. If the user corrects a booked payment, the difference remains.
 */
async function readUnbookedPayments(jobNumber: string, invoices: readonly InvoiceHeader[]): Promise<Payment[]> {
  const entries = await readPayments(jobNumber);
  const paidOnInvoices = toTwoDecimals(sum(invoices.map(amountPaidOf)));
  const storageKey = `booked/${current.sync.username}/${jobNumber}`;
  let [storedAmount, bookedPayments]: [string, [entryId: string, amount: string][]] = JSON.parse(
    storage.get(storageKey) ?? '["0.00",[]]',
  );
  if (storedAmount !== paidOnInvoices) {
    const debriefsOnServer = await readDebriefsBeforeCorrection();
    // A diary entry without a server key isn't sent yet, so the invoices can't include its payment.
    bookedPayments = entries.flatMap(({ tableID: rowId, ddid: entryId, dddebrief: debrief }) =>
      entryId ? [[entryId, parseReceipt(debriefsOnServer.get(rowId) ?? debrief).receiptAmount]] : [],
    );
    storage.set(storageKey, JSON.stringify([paidOnInvoices, bookedPayments]));
  }
  const payments = entries.map(({ ddid: entryId, dddebrief: debrief }) => {
    const { receiptClient: payer, receiptAmount } = parseReceipt(debrief);
    return { entryId, payer, amount: toDecimal(receiptAmount) };
  });
  const payerOf = (bookedId: string) => payments.find(({ entryId }) => entryId === bookedId)?.payer ?? '';
  return [
    ...payments,
    ...bookedPayments.map(([entryId, amount]) => ({ payer: payerOf(entryId), amount: toDecimal(amount).neg() })),
  ];
}

/**
 * Has to be called with received diary entries before they are stored. If there are payments among them, this stores
 * which older payments the invoices already include. Otherwise the new payments would also count as included.
 */
export async function recordPaymentsBeforeUpdate(entries: readonly Partial<Record<string, unknown>>[]): Promise<void> {
  const jobNumbers = new Set(
    entries.flatMap(({ ddtype: type, rpidnumber: jobNumber }) => (type === 'Payment' ? String(jobNumber) : [])),
  );
  for (const jobNumber of jobNumbers) await readUnbookedPayments(jobNumber, await custinvh.get({ rp: jobNumber }));
}

/**
 * Returns the open invoices of a job. Their paid amounts include all payments, even those that the office hasn't added
 * yet.
 */
export async function readOpenInvoices(jobNumber: string): Promise<InvoiceHeader[]> {
  const [invoices, charges] = await Promise.all([custinvh.get({ rp: jobNumber }), custinvd.get({ rp: jobNumber })]);
  const openInvoices = invoices
    // "N" means that the invoice is still open.
    .filter(({ cihupdated: status }) => status === 'N')
    .sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return distributePayments(openInvoices, charges, await readUnbookedPayments(jobNumber, invoices));
}
