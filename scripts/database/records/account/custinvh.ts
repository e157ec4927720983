import { record } from '../base/record';

/** The invoices of a job: the heads over its charge lines. */
export const custinvh = record('Custinvh', {
  label: 'custinvh',
  key: 'ciinv',
  filter: { updated: 'cihupdated' },
});
