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
 * Returns the old receipts of payments that the user has corrected. The server still has these old receipts, because
 * the corrections aren't sent yet. A receipt is stored as the debrief of a diary entry, and its old text is in the
 * change log. The keys of the result are the row IDs of the diary entries.
 */
async function readReceiptsBeforeCorrection(): Promise<Map<number, string>> {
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
    const receiptsOnServer = await readReceiptsBeforeCorrection();
    // The office has booked the amounts that the server has, without corrections and new payments that are still
    // unsent. A diary entry without a server key isn't sent yet.
    bookedPayments = entries.flatMap(({ tableID: rowId, ddid: entryId, dddebrief: debrief }) =>
      entryId ? [[entryId, parseReceipt(receiptsOnServer.get(rowId) ?? debrief).receiptAmount]] : [],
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
 * Returns the open invoices of a job (`custinvh`). Their paid amounts include all payments, even those that the office
 * hasn't added yet. These are distributed over the invoices by the amounts of their lines (`custinvd`).
 */
export async function readOpenInvoices(jobNumber: string): Promise<InvoiceHeader[]> {
  const [invoices, charges] = await Promise.all([custinvh.get({ rp: jobNumber }), custinvd.get({ rp: jobNumber })]);
  const openInvoices = invoices
    // "N" means that the invoice is still open.
    .filter(({ cihupdated: status }) => status === 'N')
    .sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return distributePayments(openInvoices, charges, await readUnbookedPayments(jobNumber, invoices));
}
