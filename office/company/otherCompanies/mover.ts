import { convertVolume } from '#values/units';
import { createQuestions } from '../codes/questionnaires';
import { createCodes, createNamedCodes, type OfficeRow } from '../createRows';
import type { OtherCompany } from './otherCompany';

const volumeColumns = ['cmeters', 'rmeters', 'rccube'];

/** Prices that include the tax, each with the column of this tax. */
const priceColumns = [
  ['cidrate', 'cidratetax'],
  ['cidvalue', 'cidtax'],
  ['costspricerate', 'costspriceratetax'],
  ['costspriceest', 'costspricetax'],
  ['chprice', 'chpricetax'],
] as const;

const TAX_PERCENT = 8.25;

/** An American company has cubic feet, weights only in pounds, and a sales tax in place of the VAT. */
function convertRow(row: OfficeRow): OfficeRow {
  const converted = { ...row };
  for (const column of ['ctax', 'gstcode', 'costspricegstcode'])
    if (row[column] === 'VAT') converted[column] = 'SALES TAX';
  for (const column of ['cidtaxrate', 'costspricetaxrate']) if (row[column]) converted[column] = String(TAX_PERCENT);
  for (const [priceColumn, taxColumn] of priceColumns) {
    const netPrice = Number(row[priceColumn]) - Number(row[taxColumn]);
    if (!netPrice) continue;
    const taxRate = TAX_PERCENT / 100;
    converted[priceColumn] = (netPrice * (1 + taxRate)).toFixed(2);
    converted[taxColumn] = (netPrice * taxRate).toFixed(2);
  }
  if (row.rcorigin) converted.rcorigin = 'Origin';
  // Objects of the warehouse already have their volume in both units.
  for (const column of row.ctype === 'Object' ? [] : volumeColumns)
    if (Number(row[column])) converted[column] = convertVolume(row[column], true, 0);
  if (row.ckgs) converted.ckgs = '';
  if (row.rccube) {
    const multiplyByQuantity = (value?: string) => (Number(value) * Number(row.rcest)).toFixed(2);
    converted.rckgs = '';
    converted.rckgstotal = '';
    converted.rccubetot = multiplyByQuantity(converted.rccube);
    converted.rclbstotal = multiplyByQuantity(converted.rclbs);
  }
  return converted;
}

const billOfLading = [
  ...createCodes('Rating Type', ['ccode', 'cdesc', 'ckeyaction'], [['BillOfLading', 'Bill of lading', 'edit']]),
  ...createQuestions('BillOfLading', [
    ['BillProtection', 'Which protection do you choose?', 'radio', 'Full value,Released value'],
    ['BillMiles', 'Miles to the destination', 'numeric'],
    ['BillSign', 'Customer signature', 'Signature'],
  ]),
];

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
  convertRow,
};
