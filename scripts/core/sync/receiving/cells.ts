import type { DataMap } from '#database/map/dataMap';
import { translate } from '#database/map/syncTables';
import { clockTime } from '#values/time/clock';

/*
 * Offices write keys, figures and times each in their own way. Here they get the form in which this device keeps and
 * compares them, where there is only one way to read them. What may be somebody's text stays as it came.
 */

type Cells = Record<string, string | number | null>;
type Reader = (text: string) => string;

const key: Reader = (text) => text.trim();

const mark: Reader = (text) => (/^[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}$/.test(text) ? text.toLowerCase() : text);

/** "1,440.00" and "1.440,00" are clear, "1,440" is not. */
const figure: Reader = (text) => {
  if (!text.includes(',')) return text;
  if (/^-?[1-9]\d{0,2}(,\d{3})+\.\d+$/.test(text)) return text.replaceAll(',', '');
  if (/^-?([1-9]\d{0,2}(\.\d{3})+,\d+|\d+,\d\d?)$/.test(text)) return text.replaceAll('.', '').replace(',', '.');
  return text;
};

const time: Reader = (text) => (/^\d?\d:\d\d(:\d\d)?( ?[ap]m)?$/i.test(text) ? clockTime(text) : text);

const columns: readonly [Reader, string][] = [
  [
    key,
    `rnumber rpidnumber enumber eid ddid riid rcid raid ccid fiid cidid ciinv costid chid mid waybillid clcompositeid`,
  ],
  [mark, 'rcunique guid'],
  [time, 'ddtime ddfinish ddonsite rcstart rcfinish rsmtime'],
  [
    figure,
    `costsqtyest costsrate costsvalueest costsesttax costspricerate costspriceratetax costspriceest costspricetax
    costsvalue coststax chvalueest chesttax chprice chpricetax chvalue chtax cidqty cidrate cidratetax cidvalue
    cidtax costspricetaxrate coststaxrate chtaxrate cidtaxrate chexchangerate cihexchangerate cihtotal cihtotaltax
    cihout cihdeposit cihreceipt rcqty rcest rcact rcestrate rcactrate rcestcost rcactcost rcprice rcbreaks rccube
    rccubetot rcinsvalue rcinstotal rclbs rckgs rclbstotal rckgstotal rcheight rcwidth rcdepth ddhours ddhoursest
    ddhoursact ddbreak rmeters rnl rlbs rkgs rinsval rinscharge rinsexcess`,
  ],
];

const readers = new Map(columns.flatMap(([reader, names]) => names.split(/\s+/).map((name) => [name, reader])));

/** Brings the cells of a table's rows into that form. A reply may hold thousands of rows: each cell is looked at once. */
export function cellReader({ tables }: DataMap, name: string): (row: Cells) => void {
  const own = Object.keys(tables[translate(name)] ?? {}).flatMap((column): [string, Reader][] => {
    const reader = readers.get(column);
    return reader ? [[column, reader]] : [];
  });
  return (row) => {
    for (const [column, reader] of own) {
      const text = row[column];
      if (typeof text === 'string' && text) row[column] = reader(text);
    }
  };
}
