import { createRecordModule } from '../base/record';

export const waybill = createRecordModule('Waybill', {
  label: 'Waybill',
  key: 'waybillid',
  filter: { type: 'wtype', desc: 'wdesc' },
});
