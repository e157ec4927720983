import { convertVolume } from '#values/units';
import { questions } from '../codes/questionnaires';
import { type Cells, codes, names } from '../table';
import type { OtherCompany } from './otherCompany';

const volumes = ['cmeters', 'rmeters', 'rccube'];

/** Whole cubic feet, and pounds alone: nothing is ever weighed in kilograms. */
function figures(row: Cells): Cells {
  const own = { ...row };
  for (const column of volumes) if (Number(row[column])) own[column] = convertVolume(row[column], true, 0);
  if (row.ckgs) own.ckgs = '';
  if (row.rccube) {
    const total = (each?: string) => (Number(each) * Number(row.rcest)).toFixed(2);
    Object.assign(own, { rckgs: '0', rckgstotal: '0', rccubetot: total(own.rccube), rclbstotal: total(own.rclbs) });
  }
  return own;
}

const billOfLading = [
  ...codes('Rating Type', ['ccode', 'cdesc', 'ckeyaction'], [['BillOfLading', 'Bill of lading', 'edit']]),
  ...questions('BillOfLading', [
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
    { ctype: 'Tax', ccode: 'VAT', cdesc: 'Sales tax 8.25%', ccost: '8.25' },
    { ctype: 'Paragraph', ccode: 'TavuReportHeader', ccomments: 'Lantern Van Lines\n400 Depot Road, Hallbrook' },
    ...names('Country', ['US=United States']),
  ],
  figures,
};
