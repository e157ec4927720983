import { createRecordModule } from '../base/record';

/** The cost options that a report offers to the customer. */
export const invoice = createRecordModule('CostInvoice', { label: 'Invoice', key: 'innumber' });
