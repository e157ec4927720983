/*
 * Runs the recalculation of materials against a test database. Most tests save inventory lines,
 * call `remcost.checkRecalc` and read back the lines marked `rcautocreate`, sometimes with the
 * change log as well. The steps share the database, the office's settings and `current.removal`,
 * so each has to be awaited before the next. A second recalculation after a change shows what is
 * updated, kept or deleted.
 */
import { beforeEach, expect, test } from 'vitest';
import type { SaveRow } from '#database/database';
import { database } from '#database/database';
import type { Job } from '#database/rows';
import { current } from '#session/current';
import { diary } from '../../diary/diary';
import { removal } from '../../jobs/removal';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice, readChangeLog } from '../remcost.fixture';

const packing = [
  { ctype: 'Packing', ccode: 'CTN', cdesc: 'Carton', ccarton: 'Y' },
  { ctype: 'Packing', ccode: 'CRT', cdesc: 'Crate', cpacktype: 'Crate' },
  { ctype: 'Packing', ccode: 'TP', cdesc: 'Tape' },
];

beforeEach(async () => {
  await prepareTestDevice();
  configureOffice({}, {}, packing);
});

type Line = SaveRow<'Remcost'>;

/**
 * The defaults come before `...line`, so a test can turn a line into a packing line or an actual
 * one. `bypass` keeps the inventory out of the change log, which leaves only the entries a test is
 * about. The returned keys serve as `tableID` later.
 */
const addInventory = (lines: Line[], rpidnumber = '1234') =>
  remcost.save(
    lines.map((line, i) => ({ rpidnumber, rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'E', rcno: i, ...line })),
    { bypass: true },
  );
/**
 * The mode says which items count: both kinds, or only estimated or actual ones. With 'true' the
 * current job is calculated, whereas the last test passes 'false' for all jobs of the day.
 */
const rebuildMaterials = (mode = 'both') => remcost.checkRecalc('show', mode, 'true');
/**
 * The fixed order lets tests pick lines by position, such as CTN before TP. Packing lines without
 * `rcautocreate` are inventory and are left out.
 */
const readMaterials = () => remcost.get({ autocreate: 'Y' }, { order: ['rpidnumber', 'inid'] });
const cartonLine = { rctype: 'Packing', inid: 'CTN' };

// The expected texts read "code estimated/used". Estimated items ('E') fill the first figure and
// actual ones ('A') the second: in the last row, 3 cartons are estimated and 2 + 4 are used. In a
// packing list, half a roll is rounded up for each item before adding, so 0.5 + 0.5 makes 2. With
// a single material per item, 1.5 + 1.5 cartons stay 3.
test.each<[string, Record<string, string>, Line[], string[]]>([
  [
    'the cartons of two items are added up',
    {},
    [{ rcpacktypelist: 'CTN,2' }, { rcpacktypelist: 'CTN,3,TP,0.5' }],
    ['CTN 5/0', 'TP 1/0'],
  ],
  ['half a roll counts as a whole one', {}, [{ rcpacktypelist: 'TP,0.5' }, { rcpacktypelist: 'TP,0.5' }], ['TP 2/0']],
  [
    'items that don’t go or were voided need nothing',
    {},
    [
      { rcpacktypelist: 'CTN,2' },
      { rcpacktypelist: 'CTN,1,TP,1', rcto: 'Not Going' },
      { rcpacktypelist: 'CTN,1', rcdesc: 'Item Voided', rcactuals: 'A' },
    ],
    ['CTN 2/0'],
  ],
  ['a list may be cut short or have an unknown code', {}, [{ rcpacktypelist: 'XX,1,CTN' }], ['CTN 0/0', 'XX 1/0']],
  [
    'each item has only one material',
    { MultiplePack: 'N' },
    [{ rcpacktype: 'Carton', rcpackqty: '1.5' }, { rcpacktype: 'Carton', rcpackqty: '1.5' }, { rcpacktype: 'Gone' }],
    ['CTN 3/0'],
  ],
  [
    'the only carton or crate of an item is still needed for fewer pieces',
    { MultiplePack: 'N' },
    [
      { rcpacktype: 'Carton', rcpackqty: '0.83' },
      { rcpacktype: 'Carton', rcpackqty: '0.25' },
      { rcpacktype: 'Crate', rcpackqty: '0.50' },
    ],
    ['CRT 1/0', 'CTN 2/0'],
  ],
  [
    'cartons are listed as lines of their own',
    {},
    [
      { ...cartonLine, rcest: '4' },
      { ...cartonLine, rcest: '2', rcactuals: 'A' },
    ],
    ['CTN 4/2'],
  ],
  [
    'cartons of their own are added to those of items',
    {},
    [{ ...cartonLine, rcest: '4' }, { rcpacktypelist: 'CTN,2' }],
    ['CTN 6/0'],
  ],
  [
    'cartons of items are added to those of their own',
    {},
    [{ rcpacktypelist: 'CTN,2' }, { ...cartonLine, rcest: '4' }],
    ['CTN 6/0'],
  ],
  [
    'estimated items need materials, and actual items have used them',
    {},
    [
      { rcpacktypelist: 'CTN,3' },
      { rcpacktypelist: 'CTN,2,TP,1', rcactuals: 'A' },
      { ...cartonLine, rcest: '4', rcactuals: 'A' },
    ],
    ['CTN 3/6', 'TP 0/1'],
  ],
])('materials from the inventory: %s', async (_case, parameters, lines, expected) => {
  configureOffice({}, parameters, packing);
  await addInventory(lines);
  await rebuildMaterials();
  expect((await readMaterials()).map(({ inid, rcest, rcact }) => `${inid} ${rcest}/${rcact}`)).toEqual(expected);
});

// The carton goes from 2 to 6 and gets its price from the rate the crew's save has set: 6 × 2 =
// 12. The tape is no longer needed and nobody has touched it, so its line is deleted.
test('recalculating keeps what the crew has entered, and the changes that are not sent yet', async () => {
  const [sofa] = await addInventory([{ rcpacktypelist: 'CTN,2,TP,1' }]);
  await rebuildMaterials();
  const [carton, tape] = await readMaterials();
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
  // This change bypasses the log, so that the entries checked below concern the carton alone.
  await remcost.save({ tableID: sofa, rcpacktypelist: 'CTN,6' }, { bypass: true });
  await rebuildMaterials();
  expect(await readMaterials()).toMatchObject([
    { tableID: carton?.tableID, rcest: '6', rcout: '3', rcextra: '1', rcunits: '0.5', rcid: '88', rcprice: '12' },
  ]);
  expect(await remcost.getByTid(tape?.tableID)).toEqual([]);
  // One entry comes from the crew's save and one from the recalculation, which sends the quantity
  // because `rcid` is set. Deleting the tape adds none.
  const pendingChange = { sid: String(carton?.tableID), sstatus: 'M' };
  // The new quantity has to be sent, too. Otherwise the server would send the old one again.
  expect(await readChangeLog()).toMatchObject([pendingChange, pendingChange]);
});

// With an empty list the estimate falls to 0, but the line has to stay: deleting it would lose
// `rcout` and `rcextra`. The next round finds the same line and raises it to 3.
test('what the crew has taken out stays as they have counted it, even if items need other materials', async () => {
  const [sofa] = await addInventory([{ rcpacktypelist: 'CTN,1' }]);
  await rebuildMaterials();
  await remcost.save({ tableID: (await readMaterials())[0]?.tableID, rcout: '3', rcextra: '2' });
  for (const [rcpacktypelist, rcest] of [
    ['', '0'],
    ['CTN,3', '3'],
  ]) {
    await remcost.save({ tableID: sofa, rcpacktypelist });
    await rebuildMaterials();
    expect(await readMaterials()).toMatchObject([{ rcest, rcout: '3', rcextra: '2' }]);
  }
});

// A fresh calculation would give "12", so the text "12.00" shows that the price was left alone.
test("the office's price stays if the quantities are the same", async () => {
  await addInventory([{ rcpacktypelist: 'CTN,6' }]);
  await rebuildMaterials();
  await remcost.save(
    { tableID: (await readMaterials())[0]?.tableID, rcactrate: '2', rcprice: '12.00' },
    { bypass: true },
  );
  await rebuildMaterials();
  expect(await readMaterials()).toMatchObject([{ rcest: '6', rcprice: '12.00' }]);
});

// Without a usable rate, the last price gives one: 15.60 / 6 = 2.60, and 8 × 2.60 = 20.80. "0.00"
// is a non-empty text, so the rate has to be tested as a number.
test.each(['', '0', '0.00'])(
  'if the server sends the rate "%s", the price for more materials is calculated from the last price',
  async (rcactrate) => {
    const [sofa] = await addInventory([{ rcpacktypelist: 'CTN,6' }]);
    await rebuildMaterials();
    await remcost.save({ tableID: (await readMaterials())[0]?.tableID, rcactrate, rcprice: '15.60' }, { bypass: true });
    await remcost.save({ tableID: sofa, rcpacktypelist: 'CTN,8' });
    await rebuildMaterials();
    expect(await readMaterials()).toMatchObject([{ rcest: '8', rcprice: '20.80' }]);
  },
);

test('if recalculating fails, nothing is changed', async () => {
  const [sofa] = await addInventory([{ rcpacktypelist: 'CTN,2' }]);
  await rebuildMaterials();
  const before = await readMaterials();
  await remcost.save({ tableID: sofa, rcpacktypelist: 'TP,1' }, { bypass: true });
  // Going from cartons to tape needs a new line and a deletion. The trigger makes the deletion
  // fail, so the unchanged lines prove that the other writes are undone with it.
  await database.qp({ query: "CREATE TRIGGER stop BEFORE DELETE ON Remcost BEGIN SELECT raise(ABORT, 'full'); END" });
  await expect(rebuildMaterials()).rejects.toThrow('full');
  await database.qp({ query: 'DROP TRIGGER stop' });
  expect(await readMaterials()).toEqual(before);
});

test.each(['est', ''])(
  'if only estimated items count ("%s"), the used quantity and its price stay, even if no item needs the material',
  async (mode) => {
    const [sofa, lamp] = await addInventory([{ rcpacktypelist: 'CTN,26' }, { rcpacktypelist: 'TP,1' }]);
    const used = { rcact: '6', rcprice: '15.60', rcactrate: '2.70' };
    // The rate would give 6 × 2.70 = 16.20, so 15.60 can only be the price that was there before.
    await remcost.save({ rpidnumber: '1234', inid: 'CTN', rcautocreate: 'Y', rcid: '88', rcest: '20', ...used });
    await rebuildMaterials(mode);
    expect(await readMaterials()).toMatchObject([{ ...used, rcest: '26' }, { rcact: '0' }]);
    await remcost.del(sofa);
    await rebuildMaterials(mode);
    expect(await readMaterials()).toMatchObject([{ ...used, rcest: '0' }, { rcact: '0' }]);
    // The lamp stays as an estimated item with an empty list, because a job without any would
    // leave its materials untouched. The tape was never used and goes, while the 6 used cartons
    // keep their line.
    await remcost.save({ tableID: lamp, rcpacktypelist: '' });
    await rebuildMaterials(mode);
    expect(await readMaterials()).toMatchObject([used]);
  },
);

// CHEST isn't in the `packing` list, so the name comes from the existing line.
test('a material that the office has removed from its list keeps its name', async () => {
  await addInventory([{ rcpacktypelist: 'CHEST,2' }]);
  await remcost.save({ rpidnumber: '1234', inid: 'CHEST', rcdesc: 'Tea chest', rcautocreate: 'Y' });
  await rebuildMaterials();
  expect(await readMaterials()).toMatchObject([{ rcest: '2', rcdesc: 'Tea chest' }]);
});

test('materials stay as they are if the job has no items of the kind that counts', async () => {
  const [sofa] = await addInventory([{ rcpacktypelist: 'CTN,2', rcactuals: 'A' }]);
  // Both calls start at once, and the single line afterwards shows that they don't each create
  // one.
  await Promise.all([rebuildMaterials('act'), rebuildMaterials('act')]);
  expect(await readMaterials()).toMatchObject([{ rcest: '2', rcact: '0' }]);
  await remcost.del(sofa);
  // An empty inventory clears the materials only with 'show' and 'both'. The other modes, and
  // 'refresh', leave the line there.
  for (const mode of ['act', 'est', '', 'none']) await rebuildMaterials(mode);
  await remcost.checkRecalc('refresh', 'both', 'true');
  expect(await readMaterials()).toHaveLength(1);
  await rebuildMaterials();
  expect(await readMaterials()).toEqual([]);
});

// The inventory itself bypasses the log, so the one entry is the new carton line. Without the
// item's pending price '---', nothing would be logged.
test('new materials are sent to the server if the office has to set their prices', async () => {
  await addInventory([{ rcpacktypelist: 'CTN,2', rcprice: '---' }]);
  await rebuildMaterials();
  expect(await readChangeLog()).toMatchObject([{ sstatus: 'A' }]);
});

// The uplift date stands in for a missing packing date, and an ISO date outweighs the text.
// "03/02/27" is read as 3 February even with `MonthFirst`, whereas "03/25/24" only works with the
// month first. A text that is no date is kept, with an empty ISO date.
test.each([
  [{ EditAutoPacking: 'N' }, { rdtpacking: '', rdtuplift: '12/03/24' }, '12/03/24', '2024-03-12'],
  [{ EditAutoPacking: 'A' }, { rdtpacking: '11/03/24' }, '01/03/24', '2024-03-01'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '03/25/24' }, '03/25/24', '2024-03-25'],
  [{ MonthFirst: 'Y' }, { rdtuplift: '03/02/27', rdtupliftiso: '2027-02-03' }, '02/03/27', '2027-02-03'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '28/12/26' }, '12/28/26', '2026-12-28'],
  [{ MonthFirst: 'Y' }, { rdtpacking: '03/02/27' }, '02/03/27', '2027-02-03'],
  [{}, { rdtpacking: 'next week' }, 'next week', ''],
])('the date of a material, with the parameters %o', async (parameters, job: Partial<Job>, rcdate, rcdateiso) => {
  configureOffice({}, parameters, packing);
  current.removal = Object.assign(current.removal, job);
  await addInventory([{ rcpacktypelist: 'CTN,2' }]);
  // The line has a date of its own, which only survives where `EditAutoPacking` allows editing.
  await remcost.save({ rpidnumber: '1234', inid: 'CTN', rcautocreate: 'Y', rcdate: '01/03/24' });
  await rebuildMaterials();
  expect(await readMaterials()).toMatchObject([{ rcdate, rcdateiso }]);
});

test("the materials of all jobs of the user's day are calculated, each with the packing date of its job", async () => {
  const entry = (rpidnumber: string, more: object) => ({
    rpidnumber,
    dddateiso: '2024-03-07',
    ddassigned: 'AL,KIM',
    ...more,
  });
  // Only jobs 1 and 2 count: job 2 is a task assigned through `ddlabact`. KIMBERLEY isn't KIM, job
  // 4 is on the next day, and 'S' alone is no work.
  await diary.save([
    entry('1', { dddiary: 'xo' }),
    entry('2', { ddistask: 'y', ddassigned: '', ddlabact: 'KIM' }),
    entry('3', { dddiary: 'O', ddassigned: 'KIMBERLEY' }),
    entry('4', { dddiary: 'O', dddateiso: '2024-03-08' }),
    entry('5', { dddiary: 'S' }),
  ]);
  // Job 2 gets no packing date, so its material falls back to the current day.
  await removal.save({ rnumber: '1', rdtpacking: '05/03/24' });
  for (const job of ['1', '2', '3', '4', '5']) await addInventory([{ rcpacktypelist: 'CTN,2' }], job);
  await remcost.checkRecalc('show', 'both', 'false');
  expect((await readMaterials()).map(({ rpidnumber, rcdate }) => [rpidnumber, rcdate])).toEqual([
    ['1', '05/03/24'],
    ['2', '07/03/24'],
  ]);
});
