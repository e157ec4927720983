import { html, type TemplateResult } from 'lit';
import { card } from '#core/summary/contactViews';
import { facts } from '#core/view/controls/facts';
import type { Waybill } from '#database/rows';
import { dayOf } from './waybillsTemplate';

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
  const shown = (column: keyof Waybill) => (isDay(column) ? dayOf(String(waybill[column])) : waybill[column]);
  const of = (lines: Lines) => facts(Object.entries(lines).map(([label, column]) => [label, shown(column)]));
  const information = html`
    <div class="jobAcross">${of({ Waybill: 'waybillid', Description: 'wdesc' })}</div>
    <div class="jobColumns">${of(load)}${of(sizes)}</div>`;
  // A missing freight agent is news in itself: his line stays.
  const carrier = facts([['Agent', waybill.wfreightagent || ' ']]);
  return html`
    ${card('Information', information)}
    <div class="jobPair">
      ${card('Origin', of({ From: 'worigincode', Depart: 'wdtdep', ...agent('origin') }))}
      ${card('Freight', [carrier, of(freight)])}
    </div>
    <div class="jobPair">
      ${card('Destination', of({ To: 'wdestcode', Arrival: 'weta', ...agent('dest') }))}
      ${card('Comments', of({ Comments: 'wcomments' }))}
    </div>`;
}
