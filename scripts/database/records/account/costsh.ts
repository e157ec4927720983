import { createRecordModule } from '../base/record';

/** The cost options of a job, which are offers to the customer. Their lines are in the table `Costs`. */
export const costsh = createRecordModule('Costsh', {
  label: 'costsh',
  key: 'chid',
  filter: { status: ['in', 'chstatus'] },
});
