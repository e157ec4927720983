import { html, type TemplateResult } from 'lit';
import { summaryCard } from '#core/summary/contactViews';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Waybill } from '#database/rows';
import { formatWaybillDate } from './waybillsTemplate';

type LabelledColumns = Record<string, keyof Waybill>;

const shipmentColumns: LabelledColumns = {
  OBL: 'wobl', // the bill of lading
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

const loadColumns: LabelledColumns = {
  '20 Ft': 'w20ft',
  '40 Ft': 'w40ft',
  Pads: 'wpads',
  Hessian: 'whessian',
  Ties: 'wties',
  'Net Meters': 'wnm',
  'Net Feet': 'wnf',
  'Net Lbs': 'wnl',
  'Net Kgs': 'wnk',
  ACW: 'wnacw', // the air chargeable weight, by which air freight is charged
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

/** The departure (`wdtdep`), the arrival (`weta`), and the slots that the agents have given. */
const isDateColumn = (column: string): boolean => /^wdtdep$|^weta$|date$/.test(column);

export function waybillDetailsTemplate(waybill: Waybill): TemplateResult {
  const displayValue = (column: keyof Waybill) =>
    isDateColumn(column) ? formatWaybillDate(String(waybill[column])) : waybill[column];
  const values = (columns: LabelledColumns) =>
    labelledValues(Object.entries(columns).map(([label, column]) => [label, displayValue(column)]));
  const information = html`
    <div class="jobAcross">${values({ Waybill: 'waybillid', Description: 'wdesc' })}</div>
    <div class="jobColumns">${values(shipmentColumns)}${values(loadColumns)}</div>`;
  // `labelledValues` leaves out empty values. Show the label of the freight agent even if there is none, because this
  // is important. A space counts as a value.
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
