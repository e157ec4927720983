import { record } from '../base/record';

export const waybill = record('Waybill', {
  label: 'Waybill',
  key: 'waybillid',
  filter: { type: 'wtype', desc: 'wdesc' },
});
