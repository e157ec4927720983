import { convertVolume } from '#values/units';
import { createQuestions } from '../codes/questionnaires';
import { createCodes, createNamedCodes, type OfficeRow } from '../createRows';
import type { OtherCompany } from './otherCompany';

const volumes = ['cmeters', 'rmeters', 'rccube'];

/** Amounts with their tax, and the tax in them. */
const prices = [
  ['cidrate', 'cidratetax'],
  ['cidvalue', 'cidtax'],
  ['costspricerate', 'costspriceratetax'],
  ['costspriceest', 'costspricetax'],
  ['chprice', 'chpricetax'],
] as const;

/** Whole cubic feet, and pounds alone: nothing is ever weighed in kilograms. The sales tax is 8.25 percent. */
function figures(row: OfficeRow): OfficeRow {
  const own = { ...row };
  for (const column of ['ctax', 'gstcode', 'costspricegstcode']) if (row[column] === 'VAT') own[column] = 'SALES TAX';
  for (const column of ['cidtaxrate', 'costspricetaxrate']) if (row[column]) own[column] = '8.25';
  if (row.rcorigin) own.rcorigin = 'Origin';
  for (const [price, tax] of prices) {
    const net = Number(row[price]) - Number(row[tax]);
    if (net) Object.assign(own, { [price]: (net * 1.0825).toFixed(2), [tax]: (net * 0.0825).toFixed(2) });
  }
  // Of a work of art, the warehouse has both volumes.
  for (const column of row.ctype === 'Object' ? [] : volumes)
    if (Number(row[column])) own[column] = convertVolume(row[column], true, 0);
  if (row.ckgs) own.ckgs = '';
  if (row.rccube) {
    const total = (each?: string) => (Number(each) * Number(row.rcest)).toFixed(2);
    Object.assign(own, { rckgs: '', rckgstotal: '', rccubetot: total(own.rccube), rclbstotal: total(own.rclbs) });
  }
  return own;
}

const billOfLading = [
  ...createCodes('Rating Type', ['ccode', 'cdesc', 'ckeyaction'], [['BillOfLading', 'Bill of lading', 'edit']]),
  ...createQuestions('BillOfLading', [
    ['BillProtection', 'Which protection do you choose?', 'radio', 'Full value,Released value'],
    ['BillMiles', 'Miles to the destination', 'numeric'],
    ['BillSign', 'Customer signature', 'Signature'],
  ]),
];

/** Moves households from coast to coast, in pounds, cubic feet and words of its own. */
export const mover: OtherCompany = {
  name: 'Lantern Van Lines, an American mover',
  settings: {
    DateDisplayFormat: 'MM/DD/YYYY',
    Use24HourTime: 'No',
    UserVolume: 'Feet',
    PreferredMeasure: 'in',
    PreferredWeightDisplay: 'Lbs',
    AllowDecimalsMeasurements: 'No',
    InventoryDefaultListView: 'Room',
    InventoryUseLotTag: 'Yes',
    ReportPaperSize: 'Letter',
  },
  parameters: {
    Country: 'US',
    CF: 'Feet',
    MonthFirst: 'Y',
    DisplayWeights: 'L',
    UpliftName: 'Origin',
    StorageName: 'Warehouse',
    RemovalName: 'Shipment',
    InsuranceName: 'Valuation',
  },
  codes: [
    ...billOfLading,
    { ctype: 'Menu', ccode: 'JobSign', cdesc: 'Bill of lading', cdefault: 'BillOfLading' },
    { ctype: 'Tax', ccode: 'SALES TAX', cdesc: 'Sales tax 8.25%', ccost: '8.25' },
    { ctype: 'Paragraph', ccode: 'TavuReportHeader', ccomments: 'Lantern Van Lines\n400 Depot Road, Hallbrook' },
    ...createNamedCodes('Country', ['US=United States']),
  ],
  convertRow: figures,
};
