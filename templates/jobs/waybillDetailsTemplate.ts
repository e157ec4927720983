import { html, type TemplateResult } from 'lit';
import { summaryCard } from '#core/summary/contactViews';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Waybill } from '#database/rows';
import { formatWaybillDate } from './waybillsTemplate';

/** Labels of a waybill, and the columns that they show. */
type LabelledColumns = Record<string, keyof Waybill>;

/** What is transported, and by how many people and vehicles. */
const loadColumns: LabelledColumns = {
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

/** The containers, the packing material, and volume and weight of the load. */
const sizeColumns: LabelledColumns = {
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

const freightColumns: LabelledColumns = {
  'Freight Contact': 'wfreightcontact',
  'Freight Email': 'wfreightemail',
  Truck: 'wtruck',
  Driver: 'wdriver',
  'Container(s)': 'wcontainers',
  'Seal(s)': 'wseals',
};

const agentColumns = (end: 'origin' | 'dest'): LabelledColumns => ({
  Agent: `w${end}agent`,
  Contact: `w${end}contact`,
  Email: `w${end}email`,
  'Slot Date': `w${end}slotdate`,
  'Slot Time': `w${end}slottime`,
  'Slot Ref': `w${end}slotref`,
});

/** Whether a column holds a date: the departure, the arrival (`weta`), or the slot that an agent has given. */
const isDateColumn = (column: string): boolean => /^wdtdep$|^weta$|date$/.test(column);

/** All details of a waybill: its load, and what the agents at the origin, on the way and at the destination need. */
export function waybillDetailsTemplate(waybill: Waybill): TemplateResult {
  const displayValue = (column: keyof Waybill) =>
    isDateColumn(column) ? formatWaybillDate(String(waybill[column])) : waybill[column];
  const values = (columns: LabelledColumns) =>
    labelledValues(Object.entries(columns).map(([label, column]) => [label, displayValue(column)]));
  const information = html`
    <div class="jobAcross">${values({ Waybill: 'waybillid', Description: 'wdesc' })}</div>
    <div class="jobColumns">${values(loadColumns)}${values(sizeColumns)}</div>`;
  // Empty values are left out, but a missing freight agent is important. The space keeps the label.
  const freightAgent = labelledValues([['Agent', waybill.wfreightagent || ' ']]);
  return html`
    ${summaryCard('Information', information)}
    <div class="jobPair">
      ${summaryCard('Origin', values({ From: 'worigincode', Depart: 'wdtdep', ...agentColumns('origin') }))}
      ${summaryCard('Freight', [freightAgent, values(freightColumns)])}
    </div>
    <div class="jobPair">
      ${summaryCard('Destination', values({ To: 'wdestcode', Arrival: 'weta', ...agentColumns('dest') }))}
      ${summaryCard('Comments', values({ Comments: 'wcomments' }))}
    </div>`;
}
