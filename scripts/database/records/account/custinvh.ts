import { createRecordModule } from '../base/record';

/**
 * Returns the temporary ID of a new invoice, which is used until the server gives the invoice a key. The ID is derived
 * from the job number, so a job can have only one such invoice at a time.
 */
export const temporaryInvoiceId = (jobNumber: string): string => `ZZZZZ${jobNumber}`;

export const isTemporaryInvoiceId = (invoiceId: string): boolean => invoiceId.startsWith(temporaryInvoiceId(''));

/** The invoices of a job. Their lines are in the table `Custinvd`. */
export const custinvh = createRecordModule('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
