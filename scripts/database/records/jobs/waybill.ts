import { createRecordModule } from '../base/record';

/** The waybills of a job. Each of its containers may have one. */
export const waybill = createRecordModule('Waybill', {
  label: 'Waybill',
  key: 'waybillid',
  filter: { type: 'wtype', desc: 'wdesc' },
});
