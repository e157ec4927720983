import { html } from 'lit';
import { createRowLookup, dynamicModal, type Fields, type Form } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import type { JobLine } from '#database/rows';
import { translate } from '#session/language/translation';

type Sample = JobLine & Record<'email' | 'phone' | 'arrival' | 'checked' | 'branch', string>;

const weights = ['Light', 'Medium', 'Heavy'].map((name) => ({ name }));

const updateTotal = (form: Form<Sample>) => form.set('rccubetot', form.number('rcest') * form.number('rccube'));

const hiddenAtFirst = { groupClass: 'hideable detailsHide' } as const;
const volumeOptions = { convert: 'volume', step: '0.01' } as const;

/** One field of each kind. */
const fields: Fields<Sample> = [
  { text: 'Description', value: 'rcdesc', group: 'Details', validate: { req: true } },
  { text: 'Barcode', value: 'rcbarcode', barcode: true },
  { text: 'Serial No', value: 'rcserial', disabled: true, enableable: true, ...hiddenAtFirst },
  { text: 'Length', value: 'rcdepth', type: 'decimal', convert: 'measure', ...hiddenAtFirst },
  { text: 'Quantity', value: 'rcest', type: 'number', onChange: updateTotal },
  { text: 'Volume', value: 'rccube', type: 'number', ...volumeOptions, validate: { gt: 0 }, onChange: updateTotal },
  { text: 'Total', value: 'rccubetot', disabled: true, ...volumeOptions },
  { text: 'Value', value: 'rcinstotal', type: 'currency', step: '10' },
  {
    text: 'Room',
    value: 'rcroom',
    group: 'Location',
    disabled: true,
    lookup: { filter: 'Room', column: 'cdesc', line: 'cdesc' },
  },
  { text: 'Weight', value: 'rcweight', lookup: createRowLookup(() => weights, { column: 'name' }) },
  {
    text: 'Details / Contents',
    value: 'rcpackdesc',
    type: 'area',
    height: '4em',
    lookup: { filter: 'Contents', column: 'ccode', line: 'ccode', multiple: true },
  },
  { text: 'Date', value: 'rcdate', type: 'date', group: 'Times' },
  { text: 'Start', value: 'rcstart', type: 'time' },
  { text: 'Finish', value: 'rcfinish', type: 'timeText' },
  { text: 'Break', value: 'rcbreaks', type: 'hour', convert: 'hours', step: '0.15', disabled: true },
  { text: 'Arrival', value: 'arrival', type: 'minute', step: '0.15' },
  { text: 'Email', value: 'email', type: 'email', group: 'Contact' },
  { text: 'Phone', value: 'phone', type: 'tel' },
  { text: 'Branch', value: 'branch', type: 'lookup', lookup: { filter: 'Branch', column: 'ccode' } },
  { text: 'Number', range: true, group: 'Search' },
  { type: 'photos', group: 'Photos' },
];

let item: Partial<Sample> = { rcdesc: 'Sofa, three seats', rcest: '2', rccube: '1.8512', rccubetot: '3.7024' };

export async function openSampleForm(): Promise<void> {
  const photos = () => html`<p class="sub">${translate('No photos')}</p>`;
  const result = await dynamicModal.open<Sample>({ title: 'Edit Item', item, values: fields, photos });
  if (!result) return;
  item = result.row;
  message.popup(translate('Saved: %1', result.changedColumns.join(', ')));
}
