import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { editValues } from '#forms/materials/materialsList';
import { type QuantityColumn, quantityColumns } from '#records/items/materials/quantities';
import { createQuantityChange } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { measures } from '#session/formats/measures';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

/*
 * Two colleagues change numbers in the same row. Quantities that both have counted add up, and whatever is calculated
 * from the changed numbers must fit them afterwards.
 */

type Values = Record<string, string>;

interface Correction {
  table: 'Remcost' | 'Diary' | 'Custinvd';
  /** The column with the office's key. */
  key: string;
  before: Values;
  JS: Values;
  KB: Values;
  expectedResult: Values;
}

const corrections: [description: string, Correction][] = [
  [
    'the hours of a person, if one corrects the start and the other enters the finish',
    {
      table: 'Remcost',
      key: 'rcid',
      before: { rcstart: '08:00', rcfinish: '', rcbreaks: '0', rcact: '0' },
      JS: { rcstart: '09:00' },
      KB: { rcfinish: '17:00', rcact: '9' },
      expectedResult: { rcact: '8' },
    },
  ],
  [
    'the hours of a diary entry, if one corrects the start and the other enters the finish',
    {
      table: 'Diary',
      key: 'ddid',
      before: { ddtime: '08:00', ddfinish: '', ddhoursact: '0' },
      JS: { ddtime: '09:00' },
      KB: { ddfinish: '17:00', ddhoursact: '9' },
      expectedResult: { ddhoursact: '8' },
    },
  ],
  [
    'the hours of a person, if one corrects the start and the other the finish',
    {
      table: 'Remcost',
      key: 'rcid',
      before: { rcstart: '08:00', rcfinish: '16:00', rcbreaks: '0.5', rcact: '7.5' },
      JS: { rcstart: '09:00', rcact: '6.5' },
      KB: { rcfinish: '18:00', rcact: '9.5' },
      expectedResult: { rcact: '8.5' },
    },
  ],
  [
    'the hours of a diary entry, if one corrects the start and the other the finish',
    {
      table: 'Diary',
      key: 'ddid',
      before: { ddtime: '08:00', ddfinish: '16:00', ddhoursact: '8' },
      JS: { ddtime: '09:00', ddhoursact: '7' },
      KB: { ddfinish: '18:00', ddhoursact: '10' },
      expectedResult: { ddhoursact: '9' },
    },
  ],
  [
    'the total of a charge, if one corrects the quantity and the other the price',
    {
      table: 'Custinvd',
      key: 'cidid',
      before: { cidqty: '2', cidrate: '10', cidvalue: '20' },
      JS: { cidqty: '3', cidvalue: '30' },
      KB: { cidrate: '12', cidvalue: '24' },
      expectedResult: { cidvalue: '36.00' },
    },
  ],
  [
    'hours that somebody has typed instead of the calculated ones stay',
    {
      table: 'Remcost',
      key: 'rcid',
      before: { rcstart: '08:00', rcfinish: '16:00', rcact: '4' },
      JS: { rcstart: '09:00' },
      KB: { rcact: '5' },
      expectedResult: { rcact: '5' },
    },
  ],
];

test.each(
  corrections.flatMap(([description, correction]) =>
    sendingOrders.map((order) => [description, order, correction] as const),
  ),
)(
  'calculated values fit the corrections of two colleagues: %s, sending order %s',
  async (_, order, { table, key, before, JS, KB, expectedResult }) => {
    const keyOfRow = { [key]: '90001' };
    await device.editOfficeRows(table, { ...keyOfRow, rpidnumber: JOB, ...before });
    const readStoredRow = async () =>
      (await database.q({ table, conditions: [{ name: key as never, op: 'key', val: '90001' }] }))[0]!;
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      await database.save(table, { tableID: (await readStoredRow()).tableID, ...(name === 'JS' ? JS : KB) });
    });
    const expectedValues = { ...JS, ...KB, ...expectedResult };
    expect(await device.officeRows(table, keyOfRow)).toMatchObject([expectedValues]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await readStoredRow()).toMatchObject(expectedValues);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

const LINE = '90001';
const readStoredLine = async () => (await remcost.getByMid(LINE))[0]!;
const chairs = { riid: LINE, rctype: 'Furniture', rcinvent: 'Y', rcest: '8', rccube: '0.5', rccubetot: '4.00' };
const tape = { rcid: LINE, rctype: 'Packing', rcinvent: 'N', rcactrate: '1.9' };

/** A number is how often a user taps on "+", or on "-" if it is below 0. A text is a new number that they type. */
type CountingStep = number | string;

async function countChairs(step: CountingStep): Promise<void> {
  const isTyped = typeof step === 'string';
  const direction = Math.sign(Number(step));
  for (let tapsLeft = isTyped ? 1 : Math.abs(step); tapsLeft > 0; tapsLeft--) {
    const stored = await readStoredLine();
    const change = createQuantityChange(stored, isTyped ? step : Number(stored.rcest) + direction);
    await remcost.save({ ...change, tableID: stored.tableID, ...(!isTyped && { _countedColumns: ['rcest'] }) });
  }
}

// A typed number replaces what was counted before. So the result may depend on who sends first.
const counts: [JS: CountingStep[], KB: CountingStep[], resultIfJSIsFirst: string, resultIfKBIsFirst: string][] = [
  [[10], [5], '23', '23'],
  [[-2], [-3], '3', '3'],
  [[-5], [-6], '1', '1'],
  [['20'], [5], '25', '20'],
  [['20', 2], [5], '27', '22'],
  [[3, '20'], [5, -1], '24', '20'],
];

test.each(counts.flatMap((count) => sendingOrders.map((order) => [...count, order] as const)))(
  'taps of two colleagues on 8 chairs add up: after %j by JS and %j by KB there are %s if JS sends first, else %s',
  async (stepsOfJS, stepsOfKB, resultIfJSIsFirst, resultIfKBIsFirst, order) => {
    await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB, rcinstotal: '800' });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      for (const step of name === 'JS' ? stepsOfJS : stepsOfKB) await countChairs(step);
      // The sync page also does this when it opens. The change log must still know the server's values afterwards.
      await sync.collapseSyncList();
    });
    const rcest = order[0] === 'JS' ? resultIfJSIsFirst : resultIfKBIsFirst;
    // The volume and the insured value fit the quantity.
    const expectedTotals = { rcest, rccubetot: (Number(rcest) / 2).toFixed(2), rcinstotal: `${rcest}00` };
    expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([expectedTotals]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await readStoredLine()).toMatchObject(expectedTotals);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

const replyIsLost = { lose: true };
const officeIsDown = { down: true };
const isRefused = { error: 'FALSE The job is locked.' };

test.each([
  ['23', [replyIsLost], 0],
  ['24', [replyIsLost], 1],
  ['24', [replyIsLost, replyIsLost], 1],
  ['23', [officeIsDown], 0],
  ['24', [officeIsDown, replyIsLost], 1],
  ['23', [isRefused], 0],
])(
  'chairs that are counted while sending fails are not added twice: there are %s after the faults %j and %i more taps',
  async (rcest, faults, furtherTaps) => {
    await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB });
    await workOnBothPhones(['JS', 'KB'], async () => {});
    await switchToPhoneOf('KB');
    await countChairs(5);
    await switchToPhoneOf('JS');
    await countChairs(10);
    for (const fault of faults) {
      // The first request only asks for updates. A delay of 1 ms lets its reply arrive.
      await device.simulateFault({ slow: 1 });
      await device.simulateFault(fault);
      expect(await device.send({ rpidnumber: JOB })).toBe(false);
    }
    await countChairs(furtherTaps);
    for (const name of ['KB', 'JS', 'KB']) {
      await switchToPhoneOf(name);
      await syncJob();
      await syncJob();
    }
    expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([{ rcest }]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await readStoredLine()).toMatchObject({ rcest });
    }
  },
);

test('taps on a quantity while it is being sent are added once', async () => {
  await device.editOfficeRows('Reminvent', { ...chairs, rpidnumber: JOB });
  await workOnBothPhones(['JS', 'KB'], async () => {});
  await switchToPhoneOf('JS');
  await countChairs(2);
  const sending = device.send({ rpidnumber: JOB });
  for (let taps = 0; taps < 30; taps++) await countChairs(1);
  await sending;
  for (let round = 0; round < 2; round++) await syncJob();
  expect(await device.officeRows('Reminvent', { riid: LINE })).toMatchObject([{ rcest: '40' }]);
  expect(await readStoredLine()).toMatchObject({ rcest: '40' });
});

type Taps = Partial<Record<QuantityColumn, number>>;

/**
 * The texts have the quantities and the price of a material: estimated, extra, taken out, used, returned, price. An
 * empty column is "-".
 */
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

test.each(materialCounts.flatMap((count) => sendingOrders.map((order) => [...count, order] as const)))(
  'quantities of a material that two colleagues count add up, and the price fits: from %s, %o and %o make %s',
  async (before, tapsOfJS, tapsOfKB, after, order) => {
    const columns = [...quantityColumns, 'rcprice'] as const;
    const valuesBefore = before.split(' ').map((text, index) => [columns[index], text.replace('-', '')]);
    await device.editOfficeRows('Remcost', { ...tape, ...Object.fromEntries(valuesBefore), rpidnumber: JOB });
    const readTape = async () => (await remcost.get({ rp: JOB, rcid: LINE }))[0]!;
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      for (const [column, taps] of Object.entries(name === 'JS' ? tapsOfJS : tapsOfKB))
        for (let tap = 0; tap < taps; tap++) await editValues((await readTape()) as never, column as QuantityColumn);
    });
    const formatValues = (row: object) =>
      columns.map((column) => (row as Record<string, string>)[column] || '-').join(' ');
    expect((await device.officeRows('Remcost', { rcid: LINE })).map(formatValues)).toEqual([after]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(formatValues(await readTape())).toBe(after);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

test('an error while one item is merged doesn’t keep others from being merged, and nothing stays pending', async () => {
  const readTwoItems = async () =>
    (await remcost.get({ rp: JOB, estAct: 'A', reminvent: 'Y', type: 'Furniture' })).slice(0, 2);
  // The merge fails for the first item, because its volume can't be calculated from the merged quantity.
  const totalVolume = vi.spyOn(measures, 'totalVolume').mockImplementation(() => {
    throw new Error('A figure that nobody has thought of');
  });
  await workOnBothPhones(['JS', 'KB'], async (name) => {
    const [countedItem, editedItem] = await readTwoItems();
    await remcost.save({ tableID: countedItem!.tableID, rcest: name === 'JS' ? '3' : '4', _countedColumns: ['rcest'] });
    await remcost.save({ tableID: editedItem!.tableID, [name === 'JS' ? 'rcroom' : 'rcto']: `Said by ${name}` });
  });
  totalVolume.mockRestore();
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect((await readTwoItems())[1]).toMatchObject({ rcroom: 'Said by JS', rcto: 'Said by KB' });
    expect(await device.pendingChanges()).toEqual([]);
  }
});
