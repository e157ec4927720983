import { createRecordModule } from '../base/record';

/** The cost options of a job. Each has lines in the table `Costs`. */
export const costsh = createRecordModule('Costsh', {
  label: 'costsh',
  key: 'chid',
  filter: { status: ['in', 'chstatus'] },
});
