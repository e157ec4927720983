import { html, type TemplateResult } from 'lit';
import { summaryCard } from '#core/summary/contactViews';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Waybill } from '#database/rows';
import { formatWaybillDate } from './waybillsTemplate';

type Lines = Record<string, keyof Waybill>;

const load: Lines = {
  OBL: 'wobl',
  Type: 'wtype',
  Method: 'wmethod',
  Service: 'wservice',
  Consignees: 'wconsignees',
  Packages: 'wpackages',
  Vehicles: 'wvehicles',
  'Labour Allow': 'wlabourallow',
  'Labour Act': 'wlabouract',
  Crates: 'wcrates',
};

const sizes: Lines = {
  '20 Ft': 'w20ft',
  '40 Ft': 'w40ft',
  Pads: 'wpads',
  Hessian: 'whessian',
  Ties: 'wties',
  'Net Meters': 'wnm',
  'Net Feet': 'wnf',
  'Net Lbs': 'wnl',
  'Net Kgs': 'wnk',
  ACW: 'wnacw',
};

const freight: Lines = {
  'Freight Contact': 'wfreightcontact',
  'Freight Email': 'wfreightemail',
  Truck: 'wtruck',
  Driver: 'wdriver',
  'Container(s)': 'wcontainers',
  'Seal(s)': 'wseals',
};

const agent = (end: 'origin' | 'dest'): Lines => ({
  Agent: `w${end}agent`,
  Contact: `w${end}contact`,
  Email: `w${end}email`,
  'Slot Date': `w${end}slotdate`,
  'Slot Time': `w${end}slottime`,
  'Slot Ref': `w${end}slotref`,
});

const isDay = (column: string): boolean => /^wdtdep$|^weta$|date$/.test(column);

export function waybillDetailsTemplate(waybill: Waybill): TemplateResult {
  const shown = (column: keyof Waybill) =>
    isDay(column) ? formatWaybillDate(String(waybill[column])) : waybill[column];
  const of = (lines: Lines) => labelledValues(Object.entries(lines).map(([label, column]) => [label, shown(column)]));
  const information = html`
    <div class="jobAcross">${of({ Waybill: 'waybillid', Description: 'wdesc' })}</div>
    <div class="jobColumns">${of(load)}${of(sizes)}</div>`;
  // A missing freight agent is news in itself: his line stays.
  const carrier = labelledValues([['Agent', waybill.wfreightagent || ' ']]);
  return html`
    ${summaryCard('Information', information)}
    <div class="jobPair">
      ${summaryCard('Origin', of({ From: 'worigincode', Depart: 'wdtdep', ...agent('origin') }))}
      ${summaryCard('Freight', [carrier, of(freight)])}
    </div>
    <div class="jobPair">
      ${summaryCard('Destination', of({ To: 'wdestcode', Arrival: 'weta', ...agent('dest') }))}
      ${summaryCard('Comments', of({ Comments: 'wcomments' }))}
    </div>`;
}
