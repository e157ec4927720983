import { createRecordModule } from '../base/record';

/** A new invoice goes by the name of its job until the office has a key for it; then the next one may have the name. */
export const temporaryInvoiceId = (job: string): string => `ZZZZZ${job}`;

export const isTemporaryInvoiceId = (key: string): boolean => key.startsWith(temporaryInvoiceId(''));

/** The invoices of a job: the heads over its charge lines. */
export const custinvh = createRecordModule('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
