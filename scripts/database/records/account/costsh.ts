import { record } from '../base/record';

/** The cost options of a job: the heads over its cost lines. */
export const costsh = record('Costsh', {
  label: 'costsh',
  key: 'chid',
  filter: { status: ['in', 'chstatus'] },
});
