import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { editValues } from '#forms/materials/materialsList';
import { type QuantityColumn, quantityColumns } from '#records/items/materials/quantities';
import { createQuantityChange } from '#records/items/packing/figures';
import { remcost } from '#records/items/remcost';
import { measures } from '#session/formats/measures';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

const corrections = [
  [
    'Remcost',
    'rcid',
    'rcact',
    '8',
    { rcstart: '08:00', rcfinish: '', rcbreaks: '0', rcact: '0' },
    { rcstart: '09:00' },
    { rcfinish: '17:00', rcact: '9' },
  ],
  [
    'Diary',
    'ddid',
    'ddhoursact',
    '8',
    { ddtime: '08:00', ddfinish: '', ddhoursact: '0' },
    { ddtime: '09:00' },
    { ddfinish: '17:00', ddhoursact: '9' },
  ],
  [
    'Remcost',
    'rcid',
    'rcact',
    '8.5',
    { rcstart: '08:00', rcfinish: '16:00', rcbreaks: '0.5', rcact: '7.5' },
    { rcstart: '09:00', rcact: '6.5' },
    { rcfinish: '18:00', rcact: '9.5' },
  ],
  [
    'Diary',
    'ddid',
    'ddhoursact',
    '9',
    { ddtime: '08:00', ddfinish: '16:00', ddhoursact: '8' },
    { ddtime: '09:00', ddhoursact: '7' },
    { ddfinish: '18:00', ddhoursact: '10' },
  ],
  [
    'Custinvd',
    'cidid',
    'cidvalue',
    '36.00',
    { cidqty: '2', cidrate: '10', cidvalue: '20' },
    { cidqty: '3', cidvalue: '30' },
    { cidrate: '12', cidvalue: '24' },
  ],
  [
    'Remcost',
    'rcid',
    'rcact',
    '5',
    { rcstart: '08:00', rcfinish: '16:00', rcact: '4' },
    { rcstart: '09:00' },
    { rcact: '5' },
  ],
] as const;

test.each(corrections.flatMap((correction) => sendingOrders.map((order) => [...correction, order] as const)))(
  'what follows from other cells of a %s is worked out from what two colleagues have corrected',
  async (table, key, result, expected, before, ofJS, ofKB, order) => {
    const row = { [key]: '90001' };
    await device.editOfficeRows(table, { ...row, rpidnumber: JOB, ...before });
    const stored = async () =>
      (await database.q({ table, conditions: [{ name: key as never, op: 'key', val: '90001' }] }))[0]!;
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      await database.save(table, { tableID: (await stored()).tableID, ...(name === 'JS' ? ofJS : ofKB) });
    });
    const both = { ...ofJS, ...ofKB, [result]: expected };
    expect(await device.officeRows(table, row)).toMatchObject([both]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await stored()).toMatchObject(both);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

const LINE = '90001';
const storedLine = async () => (await remcost.getByMid(LINE))[0]!;
const chairs = { riid: LINE, rctype: 'Furniture', rcinvent: 'Y', rcest: '8', rccube: '0.5', rccubetot: '4.00' };
const tape = { rcid: LINE, rctype: 'Packing', rcinvent: 'N', rcactrate: '1.9' };

/** So many taps on the chairs; a text is a figure from the keypad. */
async function count(entered: number | string): Promise<void> {
  const step = Math.sign(Number(entered));
  const isTyped = typeof entered === 'string';
  for (let taps = isTyped ? 1 : Math.abs(entered); taps > 0; taps--) {
    const stored = await storedLine();
    const change = createQuantityChange(stored, isTyped ? entered : Number(stored.rcest) + step);
    await remcost.save({ ...change, tableID: stored.tableID, ...(!isTyped && { _countedColumns: ['rcest'] }) });
  }
}

type Count = number | string;
const counts: [JS: Count[], KB: Count[], jsFirst: string, kbFirst: string][] = [
  [[10], [5], '23', '23'],
  [[-2], [-3], '3', '3'],
  [[-5], [-6], '1', '1'],
  [['20'], [5], '25', '20'],
  [['20', 2], [5], '27', '22'],
  [[3, '20'], [5, -1], '24', '20'],
];

test.each(counts.flatMap((row) => sendingOrders.map((order) => [...row, order] as const)))(
  'taps of two colleagues on one line add up: %j and %j',
  async (ofJS, ofKB, jsFirst, kbFirst, order) => {
    await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB, rcinstotal: '800' });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      for (const entered of name === 'JS' ? ofJS : ofKB) await count(entered);
      // As when the sync screen is opened.
      await sync.collapseSyncList();
    });
    const rcest = order[0] === 'JS' ? jsFirst : kbFirst;
    const sums = { rcest, rccubetot: (Number(rcest) / 2).toFixed(2), rcinstotal: `${rcest}00` };
    expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([sums]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await storedLine()).toMatchObject(sums);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

const lost = { lose: true };
const never = { down: true };
const refused = { error: 'FALSE The job is locked.' };

test.each([
  ['23', [lost], 0],
  ['24', [lost], 1],
  ['24', [lost, lost], 1],
  ['23', [never], 0],
  ['24', [never, lost], 1],
  ['23', [refused], 0],
])('a count that had no answer at first is there once: %s after %j and %i more taps', async (rcest, mishaps, more) => {
  await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB });
  await workOnBothPhones(['JS', 'KB'], async () => {});
  await switchToPhoneOf('KB');
  await count(5);
  await switchToPhoneOf('JS');
  await count(10);
  for (const mishap of mishaps) {
    // The news that are asked for first come through.
    await device.simulateFault({ slow: 1 });
    await device.simulateFault(mishap);
    expect(await device.send({ rpidnumber: JOB })).toBe(false);
  }
  await count(more);
  for (const name of ['KB', 'JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
    await syncJob();
  }
  expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([{ rcest }]);
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect(await storedLine()).toMatchObject({ rcest });
  }
});

test('what is tapped while a count is on its way is added once', async () => {
  await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB });
  await workOnBothPhones(['JS', 'KB'], async () => {});
  await switchToPhoneOf('JS');
  await count(2);
  const sending = device.send({ rpidnumber: JOB });
  for (let taps = 0; taps < 30; taps++) await count(1);
  await sending;
  for (let round = 0; round < 2; round++) await syncJob();
  expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([{ rcest: '40' }]);
  expect(await storedLine()).toMatchObject({ rcest: '40' });
});

type Taps = Partial<Record<QuantityColumn, number>>;

/** Est, Extra, Out, Used, Returned, and the price; "-" is an empty cell. */
const materialCounts: [before: string, JS: Taps, KB: Taps, after: string][] = [
  ['0 4 4 4 0 7.60', { rcact: 5 }, { rcact: 3 }, '0 12 12 12 0 22.80'],
  ['6 0 0 4 0 7.60', { rcact: 3 }, { rcact: 2 }, '6 3 9 9 0 17.10'],
  ['10 0 10 4 6 7.60', { rcact: 5 }, { rcact: 3 }, '10 2 12 12 0 22.80'],
  ['5 0 5 0 0 9.50', { rcest: 2 }, { rcest: 1 }, '8 0 8 0 0 15.20'],
  ['5 0 5 0 0 9.50', { rcunits: 1 }, { rcunits: 1 }, '5 0 3 0 2 9.50'],
  ['5 - - - - 9.50', { rcunits: 1 }, { rcunits: 1 }, '5 - 3 - 2 9.50'],
  ['5 - - - - 9.50', { rcextra: 1 }, { rcextra: 1 }, '5 2 7 - - 9.50'],
  ['5 - - - - 9.50', { rcact: 1 }, { rcact: 1 }, '5 - 5 2 3 3.80'],
];

test.each(materialCounts.flatMap((row) => sendingOrders.map((order) => [...row, order] as const)))(
  'of materials, what two colleagues have taken and used adds up, with the price: %s, %o and %o',
  async (before, ofJS, ofKB, after, order) => {
    const columns = [...quantityColumns, 'rcprice'] as const;
    const cells = Object.fromEntries(before.split(' ').map((text, place) => [columns[place], text.replace('-', '')]));
    await device.editOfficeRows('Remcost', { ...tape, ...cells, rpidnumber: JOB });
    const stored = async () => (await remcost.get({ rp: JOB, rcid: LINE }))[0]!;
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      for (const [column, taps] of Object.entries(name === 'JS' ? ofJS : ofKB))
        for (let tap = 0; tap < taps; tap++) await editValues((await stored()) as never, column as QuantityColumn);
    });
    const textOf = (row: object) => columns.map((column) => (row as Record<string, string>)[column] || '-').join(' ');
    expect((await device.officeRows('Remcost', { rcid: LINE })).map(textOf)).toEqual([after]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(textOf(await stored())).toBe(after);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

test('a piece that can not be joined holds up no other, and nothing that waits', async () => {
  const chairs = async () =>
    (await remcost.get({ rp: JOB, estAct: 'A', reminvent: 'Y', type: 'Furniture' })).slice(0, 2);
  const volumeOf = vi.spyOn(measures, 'totalVolume').mockImplementation(() => {
    throw new Error('A figure that nobody has thought of');
  });
  await workOnBothPhones(['JS', 'KB'], async (name) => {
    const [counted, noted] = await chairs();
    await remcost.save({ tableID: counted!.tableID, rcest: name === 'JS' ? '3' : '4', _countedColumns: ['rcest'] });
    await remcost.save({ tableID: noted!.tableID, [name === 'JS' ? 'rcroom' : 'rcto']: `Said by ${name}` });
  });
  volumeOf.mockRestore();
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect((await chairs())[1]).toMatchObject({ rcroom: 'Said by JS', rcto: 'Said by KB' });
    expect(await device.pendingChanges()).toEqual([]);
  }
});
