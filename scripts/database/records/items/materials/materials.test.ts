import { beforeEach, expect, test } from 'vitest';
import type { SaveRow } from '#database/database';
import { database } from '#database/database';
import type { Removal } from '#database/rows';
import { current } from '#session/current';
import { diary } from '../../diary/diary';
import { removal } from '../../jobs/removal';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice, readChangeLog } from '../remcost.fixture';

const packing = [
  { ctype: 'Packing', ccode: 'CTN', cdesc: 'Carton' },
  { ctype: 'Packing', ccode: 'TP', cdesc: 'Tape' },
];

beforeEach(async () => {
  await prepareTestDevice();
  configureOffice({}, {}, packing);
});

type Line = SaveRow<'Remcost'>;

/** Inventory lines, in the order of their numbers. */
const inventory = (lines: Line[], rpidnumber = '1234') =>
  remcost.save(
    lines.map((line, i) => ({ rpidnumber, rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'E', rcno: i, ...line })),
    { bypass: true },
  );
const rebuild = (mode = 'both') => remcost.checkRecalc('show', mode, 'true');
const materials = () => remcost.get({ autocreate: 'Y' }, { order: ['rpidnumber', 'inid'] });
const loose = { rctype: 'Packing', inid: 'CTN' };

test.each<[string, Record<string, string>, Line[], string[]]>([
  [
    'cartons of two items',
    {},
    [{ rcpacktypelist: 'CTN,2' }, { rcpacktypelist: 'CTN,3,TP,0.5' }],
    ['CTN 5/0', 'TP 1/0'],
  ],
  ['half rolls', {}, [{ rcpacktypelist: 'TP,0.5' }, { rcpacktypelist: 'TP,0.5' }], ['TP 2/0']],
  [
    'nothing for what stays, or was voided',
    {},
    [
      { rcpacktypelist: 'CTN,2' },
      { rcpacktypelist: 'CTN,1,TP,1', rcto: 'Not Going' },
      { rcpacktypelist: 'CTN,1', rcdesc: 'Item Voided', rcactuals: 'A' },
    ],
    ['CTN 2/0'],
  ],
  ['a list cut short, and an unknown code', {}, [{ rcpacktypelist: 'XX,1,CTN' }], ['CTN 0/0', 'XX 1/0']],
  [
    'one pack for each item',
    { MultiplePack: 'N' },
    [{ rcpacktype: 'Carton', rcpackqty: '1.5' }, { rcpacktype: 'Carton', rcpackqty: '1.5' }, { rcpacktype: 'Gone' }],
    ['CTN 3/0'],
  ],
  [
    'loose cartons',
    {},
    [
      { ...loose, rcest: '4' },
      { ...loose, rcest: '2', rcactuals: 'A' },
    ],
    ['CTN 4/2'],
  ],
  ['loose cartons, then packed ones', {}, [{ ...loose, rcest: '4' }, { rcpacktypelist: 'CTN,2' }], ['CTN 6/0']],
  ['packed cartons, then loose ones', {}, [{ rcpacktypelist: 'CTN,2' }, { ...loose, rcest: '4' }], ['CTN 6/0']],
  [
    'what the survey expects, and what the crew has packed',
    {},
    [
      { rcpacktypelist: 'CTN,3' },
      { rcpacktypelist: 'CTN,2,TP,1', rcactuals: 'A' },
      { ...loose, rcest: '4', rcactuals: 'A' },
    ],
    ['CTN 3/6', 'TP 0/1'],
  ],
])('materials from the inventory: %s', async (_case, parameters, lines, expected) => {
  configureOffice({}, parameters, packing);
  await inventory(lines);
  await rebuild();
  expect((await materials()).map(({ inid, rcest, rcact }) => `${inid} ${rcest}/${rcact}`)).toEqual(expected);
});

test('a rebuild keeps what the crew entered, and the changes that wait to be sent', async () => {
  const [sofa] = await inventory([{ rcpacktypelist: 'CTN,2,TP,1' }]);
  await rebuild();
  const [carton, tape] = await materials();
  expect(carton).toMatchObject({
    rctype: 'Packing',
    rcdesc: 'Carton',
    rcprice: '---',
    rcinvent: '',
    rcdate: '07/03/24',
  });
  expect(await readChangeLog()).toEqual([]);
  await remcost.save({
    tableID: carton?.tableID,
    rcout: '3',
    rcextra: '1',
    rcunits: '0.5',
    rcid: '88',
    rcactrate: '2',
  });
  await remcost.save({ tableID: sofa, rcpacktypelist: 'CTN,6' }, { bypass: true });
  await rebuild();
  expect(await materials()).toMatchObject([
    { tableID: carton?.tableID, rcest: '6', rcout: '3', rcextra: '1', rcunits: '0.5', rcid: '88', rcprice: '12' },
  ]);
  expect(await remcost.getByTid(tape?.tableID)).toEqual([]);
  const change = { sid: String(carton?.tableID), sstatus: 'M' };
  // Beside what the crew entered, the office hears of the new quantity: it would send the one before again.
  expect(await readChangeLog()).toMatchObject([change, change]);
});

test('what was taken out stays as the crew has counted it, whatever the goods need', async () => {
  const [sofa] = await inventory([{ rcpacktypelist: 'CTN,1' }]);
  await rebuild();
  await remcost.save({ tableID: (await materials())[0]?.tableID, rcout: '3', rcextra: '2' });
  for (const [rcpacktypelist, rcest] of [
    ['', '0'],
    ['CTN,3', '3'],
  ]) {
    await remcost.save({ tableID: sofa, rcpacktypelist });
    await rebuild();
    expect(await materials()).toMatchObject([{ rcest, rcout: '3', rcextra: '2' }]);
  }
});

test("a rebuild that finds the same quantities keeps the office's price", async () => {
  await inventory([{ rcpacktypelist: 'CTN,6' }]);
  await rebuild();
  await remcost.save({ tableID: (await materials())[0]?.tableID, rcactrate: '2', rcprice: '12.00' }, { bypass: true });
  await rebuild();
  expect(await materials()).toMatchObject([{ rcest: '6', rcprice: '12.00' }]);
});

test.each(['', '0', '0.00'])(
  'a material with the rate "%s" has none: what one has cost, the next costs too',
  async (rcactrate) => {
    const [sofa] = await inventory([{ rcpacktypelist: 'CTN,6' }]);
    await rebuild();
    await remcost.save({ tableID: (await materials())[0]?.tableID, rcactrate, rcprice: '15.60' }, { bypass: true });
    await remcost.save({ tableID: sofa, rcpacktypelist: 'CTN,8' });
    await rebuild();
    expect(await materials()).toMatchObject([{ rcest: '8', rcprice: '20.80' }]);
  },
);

test('a rebuild that fails changes nothing', async () => {
  const [sofa] = await inventory([{ rcpacktypelist: 'CTN,2' }]);
  await rebuild();
  const before = await materials();
  await remcost.save({ tableID: sofa, rcpacktypelist: 'TP,1' }, { bypass: true });
  await database.qp({ query: "CREATE TRIGGER stop BEFORE DELETE ON Remcost BEGIN SELECT raise(ABORT, 'full'); END" });
  await expect(rebuild()).rejects.toThrow('full');
  await database.qp({ query: 'DROP TRIGGER stop' });
  expect(await materials()).toEqual(before);
});

test.each(['est', ''])(
  'where only the survey counts ("%s"), what was used stands with its price, also when no goods need it',
  async (mode) => {
    const [sofa, lamp] = await inventory([{ rcpacktypelist: 'CTN,26' }, { rcpacktypelist: 'TP,1' }]);
    const used = { rcact: '6', rcprice: '15.60', rcactrate: '2.70' };
    await remcost.save({ rpidnumber: '1234', inid: 'CTN', rcautocreate: 'Y', rcid: '88', rcest: '20', ...used });
    await rebuild(mode);
    expect(await materials()).toMatchObject([{ ...used, rcest: '26' }, { rcact: '0' }]);
    await remcost.del(sofa);
    await rebuild(mode);
    expect(await materials()).toMatchObject([{ ...used, rcest: '0' }, { rcact: '0' }]);
    await remcost.save({ tableID: lamp, rcpacktypelist: '' });
    await rebuild(mode);
    expect(await materials()).toMatchObject([used]);
  },
);

test('a material that the office has struck from its list keeps its name', async () => {
  await inventory([{ rcpacktypelist: 'CHEST,2' }]);
  await remcost.save({ rpidnumber: '1234', inid: 'CHEST', rcdesc: 'Tea chest', rcautocreate: 'Y' });
  await rebuild();
  expect(await materials()).toMatchObject([{ rcest: '2', rcdesc: 'Tea chest' }]);
});

test('which inventory counts: without any, everything stays as it is', async () => {
  const [sofa] = await inventory([{ rcpacktypelist: 'CTN,2', rcactuals: 'A' }]);
  await Promise.all([rebuild('act'), rebuild('act')]);
  expect(await materials()).toMatchObject([{ rcest: '2', rcact: '0' }]);
  await remcost.del(sofa);
  for (const mode of ['act', 'est', '', 'none']) await rebuild(mode);
  await remcost.checkRecalc('refresh', 'both', 'true');
  expect(await materials()).toHaveLength(1);
  await rebuild();
  expect(await materials()).toEqual([]);
});

test('the office hears of materials when it has prices to set', async () => {
  await inventory([{ rcpacktypelist: 'CTN,2', rcprice: '---' }]);
  await rebuild();
  expect(await readChangeLog()).toMatchObject([{ sstatus: 'A' }]);
});

test.each([
  [{ EditAutoPacking: 'N' }, { rdtpacking: '', rdtuplift: '12/03/24' }, '12/03/24', '2024-03-12'],
  [{ EditAutoPacking: 'A' }, { rdtpacking: '11/03/24' }, '01/03/24', '2024-03-01'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '03/25/24' }, '03/25/24', '2024-03-25'],
  [{ MonthFirst: 'Y' }, { rdtuplift: '03/02/27', rdtupliftiso: '2027-02-03' }, '02/03/27', '2027-02-03'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '28/12/26' }, '12/28/26', '2026-12-28'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '03/02/27' }, '02/03/27', '2027-02-03'],
  [{}, { rdtpacking: 'next week' }, 'next week', ''],
])('the day of a material, with %o', async (parameters, job: Partial<Removal>, rcdate, rcdateiso) => {
  configureOffice({}, parameters, packing);
  current.removal = Object.assign(current.removal, job);
  await inventory([{ rcpacktypelist: 'CTN,2' }]);
  await remcost.save({ rpidnumber: '1234', inid: 'CTN', rcautocreate: 'Y', rcdate: '01/03/24' });
  await rebuild();
  expect(await materials()).toMatchObject([{ rcdate, rcdateiso }]);
});

test("a day rebuilds the user's jobs, each with its own packing day", async () => {
  const entry = (rpidnumber: string, more: object) => ({
    rpidnumber,
    dddateiso: '2024-03-07',
    ddassigned: 'AL,KIM',
    ...more,
  });
  await diary.save([
    entry('1', { dddiary: 'xo' }),
    entry('2', { ddistask: 'y', ddassigned: '', ddlabact: 'KIM' }),
    entry('3', { dddiary: 'O', ddassigned: 'KIMBERLEY' }),
    entry('4', { dddiary: 'O', dddateiso: '2024-03-08' }),
    entry('5', { dddiary: 'S' }),
  ]);
  await removal.save({ rnumber: '1', rdtpacking: '05/03/24' });
  for (const job of ['1', '2', '3', '4', '5']) await inventory([{ rcpacktypelist: 'CTN,2' }], job);
  await remcost.checkRecalc('show', 'both', 'false');
  expect((await materials()).map(({ rpidnumber, rcdate }) => [rpidnumber, rcdate])).toEqual([
    ['1', '05/03/24'],
    ['2', '07/03/24'],
  ]);
});
