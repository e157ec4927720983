import { createRecordModule } from '../base/record';

/** A new invoice has this ID until the server gives it a key. So a job can only have one new invoice at a time. */
export const temporaryInvoiceId = (jobNumber: string): string => `ZZZZZ${jobNumber}`;

export const isTemporaryInvoiceId = (invoiceId: string): boolean => invoiceId.startsWith(temporaryInvoiceId(''));

/** The invoices of a job. Their lines are in the table `Custinvd`. */
export const custinvh = createRecordModule('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
