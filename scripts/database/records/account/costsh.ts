import { createRecordModule } from '../base/record';

/** The cost options of a job: the heads over its cost lines. */
export const costsh = createRecordModule('Costsh', {
  label: 'costsh',
  key: 'chid',
  filter: { status: ['in', 'chstatus'] },
});
