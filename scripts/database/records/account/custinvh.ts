import { record } from '../base/record';

/** A new invoice goes by the name of its job until the office has a key for it; then the next one may have the name. */
export const ownInvoice = (job: string): string => `ZZZZZ${job}`;

export const isOwnInvoice = (key: string): boolean => key.startsWith(ownInvoice(''));

/** The invoices of a job: the heads over its charge lines. */
export const custinvh = record('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
