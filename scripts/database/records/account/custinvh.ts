import { createRecordModule } from '../base/record';

/**
 * Returns the id of a new invoice until the office gives it a key. It only depends on the job, so a job can have only
 * one such invoice at a time.
 */
export const temporaryInvoiceId = (jobNumber: string): string => `ZZZZZ${jobNumber}`;

export const isTemporaryInvoiceId = (invoiceId: string): boolean => invoiceId.startsWith(temporaryInvoiceId(''));

/** The invoices of a job. Each has lines in the table `Custinvd`. */
export const custinvh = createRecordModule('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
