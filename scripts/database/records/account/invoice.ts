import { record } from '../base/record';

/** The cost options that a report offers. */
export const invoice = record('CostInvoice', { label: 'Invoice', key: 'innumber' });
