import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { editValues } from '#forms/materials/materialsList';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { recalcMode } from '#records/items/materials/materials';
import type { QuantityColumn } from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from '../twoPhones/bothPhones';

const BOX = { rpidnumber: JOB, inid: 'TVBOX' } as const;

/** Packs a television into so many boxes, as estimated ("E") or packed ("A"), and looks at the materials. */
async function pack(boxes: number, estAct = 'E'): Promise<number> {
  await setCurrentRemoval(JOB);
  const packing = { cpacktypelist: `TVBOX,,${boxes}`, rcpacktypelist: `TVBOX,${boxes}` };
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', ...packing };
  const [id] = (await remcost.add({ items: [television], estAct, invent: 'Y' })) as number[];
  await look();
  return id!;
}
const look = () => remcost.checkRecalc('show', recalcMode(), 'true');

const lineOf = async (inid: string): Promise<Remcost> =>
  (await remcost.get({ rp: JOB, reminvent: 'N' })).find((row) => row.inid === inid && row.rcunique)!;

async function addCover(): Promise<void> {
  await setCurrentRemoval(JOB);
  const cover = { ctype: 'Packing', ccode: 'MATT', cdesc: 'Mattress cover', cprice: '---' };
  await remcost.add({ items: [cover], rpidnumber: JOB, invent: 'N' });
}
async function tap(column: QuantityColumn, taps: number): Promise<void> {
  for (let tap = 0; tap < taps; tap++) await editValues((await lineOf('MATT')) as never, column);
}

/** The regular run, for which the office prices nothing. */
async function send(): Promise<void> {
  vi.setSystemTime(Date.now() + 5000);
  expect(await sync.sendPendingChanges({ silent: true, rpidnumber: JOB })).toMatchObject({ outcome: 'done' });
}

/** Prices by itself what has no price, at its own time. */
async function price(rates: Record<string, string>, tellsRate: boolean): Promise<void> {
  for (const { rcid, inid, rcest, rcact } of await device.officeRows('Remcost', { rpidnumber: JOB, rcprice: '---' })) {
    const rcactrate = rates[inid!]!;
    const rcprice = (Number(rcactrate) * Number(Number(rcact) || rcest)).toFixed(2);
    await device.editOfficeRows('Remcost', { rcid: rcid!, rcprice, ...(tellsRate && { rcactrate }) });
  }
}

/** What is done before the office has priced a material, and what before the phone hears of that. */
const roads: [string, () => Promise<unknown>, () => Promise<unknown>, string][] = [
  ['MATT', addCover, () => tap('rcact', 3), '1 3 13.50'],
  ['MATT', addCover, () => tap('rcest', 3), '4 0 18.00'],
  ['TVBOX', () => pack(2), () => pack(3), '5 0 70.00'],
  [
    'TVBOX',
    () => pack(4),
    async () => {
      const [packed] = (await remcost.get({ rp: JOB, reminvent: 'Y' })).filter(
        (row) => row.rcpacktypelist === 'TVBOX,4',
      );
      await remcost.save({ tableID: packed!.tableID, rcto: 'Not Going' });
      await look();
    },
    '0 0 0.00',
  ],
  [
    'TVBOX',
    () => pack(4),
    async () => {
      await switchToPhoneOf('KB');
      await pack(2, 'A');
    },
    '4 2 28.00',
  ],
  [
    'MATT',
    async () => {
      await addCover();
      await send();
      await price({ MATT: '4.50' }, true);
    },
    async () => {
      await tap('rcest', 3);
      const [{ rcid } = {}] = await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' });
      await device.editOfficeRows('Remcost', { rcid: rcid!, rcactrate: '5.00', rcprice: '5.00' });
    },
    '4 0 20.00',
  ],
];

test.each(roads.flatMap((road) => [true, false].map((tellsRate) => [...road, tellsRate] as const)))(
  'materials (%s) cost what their count costs, though the office has priced another one',
  async (inid, before, after, expected, tellsRate) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
    await before();
    await send();
    await price({ MATT: '4.50', TVBOX: '14.00' }, tellsRate);
    await after();
    for (let round = 0; round < 2; round++) await send();
    const says = ({ rcest, rcact, rcprice }: Partial<Remcost>) => [rcest, rcact || 0, rcprice].join(' ');
    expect((await device.officeRows('Remcost', { rpidnumber: JOB, inid })).map(says)).toEqual([expected]);
    expect(says(await lineOf(inid))).toBe(expected);
    expect(await device.pendingChanges()).toEqual([]);
  },
);

test('what one has planned costs what a colleague uses who has not heard of it for long', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  await pack(4);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  vi.setSystemTime(Date.now() + 300_000);
  await switchToPhoneOf('KB');
  await pack(2, 'A');
  await send();
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '4', rcact: '2', rcprice: '28.00' }]);
});

test('what is counted once more with the goods of a colleague goes with the same run', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const packIn = async (name: string, boxes: number) => {
    await switchToPhoneOf(name);
    await pack(boxes, 'A');
  };
  await packIn('JS', 1);
  await packIn('KB', 1);
  await device.simulateFault({ lose: true });
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await packIn('KB', 3);
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await send();
    expect(await device.pendingChanges()).toEqual([]);
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcact: '5' }]);
});

test.each([
  ['3.00', '4.50'],
  ['0.00', '0.00'],
])('a price that somebody has typed (%s) stands, whatever the office has priced meanwhile', async (...given) => {
  const [rcprice, rcactrate] = given;
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await addCover();
  await send();
  const [{ rcid = '' } = {}] = await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' });
  await device.editOfficeRows('Remcost', { rcid, rcactrate, rcprice: '4.50' });
  await send();
  await remcost.save({ tableID: (await lineOf('MATT')).tableID, rcprice });
  await device.editOfficeRows('Remcost', { rcid, rcest: '2' });
  for (let round = 0; round < 2; round++) await send();
  expect(await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' })).toMatchObject([{ rcprice }]);
  expect(await device.pendingChanges()).toEqual([]);
});

test('what the office orders of a material stands, until a colleague packs or the materials are shown', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const expectBoxes = async (rcest: string) => {
    for (let round = 0; round < 2; round++) await send();
    expect([(await device.officeRows('Remcost', BOX))[0], await lineOf('TVBOX')]).toMatchObject([{ rcest }, { rcest }]);
  };
  await pack(3);
  await expectBoxes('3');
  await pack(5);
  await expectBoxes('8');
  const [{ rcid = '' } = {}] = await device.officeRows('Remcost', BOX);
  await device.editOfficeRows('Remcost', { rcid, rcest: '12' });
  await device.editOfficeRows('Reminvent', { riid: '50094', rccondition: 'Scratched' });
  await expectBoxes('12');
  await switchToPhoneOf('KB');
  await pack(2);
  await send();
  await switchToPhoneOf('JS');
  await expectBoxes('10');
  await device.editOfficeRows('Remcost', { rcid, rcest: '12' });
  await expectBoxes('12');
  await setCurrentRemoval(JOB);
  await look();
  await expectBoxes('10');
});

test.each(sendingOrders)('the office has the materials of all that two have packed, %s first', async (...order) => {
  const boxes = { JS: 2, KB: 3 };
  const expectThere = async (rcest: string) => {
    const expected = [expect.objectContaining({ rcest, rcextra: '2' })];
    expect(await device.officeRows('Remcost', BOX)).toEqual(expected);
    for (const name of order) {
      await switchToPhoneOf(name);
      expect([await lineOf('TVBOX')]).toEqual(expected);
      expect(await device.pendingChanges()).toEqual([]);
    }
  };
  await workOnBothPhones(order, async (name) => {
    await pack(boxes[name as keyof typeof boxes]);
    await editValues((await lineOf('TVBOX')) as never, 'rcextra');
  });
  await expectThere('5');
  // Both know the line now, and go on from it.
  await workOnBothPhones(order, () => pack(1));
  await expectThere('7');
});

test('the office has the materials of both, though each has looked at them only once, and heard nothing as he sent', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await pack(3);
  }
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect(await device.send({ sendOnly: 'Yes' })).toBe(true);
  }
  for (const name of ['JS', 'KB', 'JS']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '6', rcprice: '84.00' }]);
});

test('the office has the materials of both, also where it has answered one of them with no more than TRUE', async () => {
  for (const [name, boxes] of [
    ['JS', 2],
    ['KB', 3],
  ] as const) {
    await switchToPhoneOf(name);
    await pack(boxes);
  }
  await switchToPhoneOf('JS');
  await syncJob();
  await switchToPhoneOf('KB');
  await device.simulateFault({ plain: true });
  for (const name of ['KB', 'KB', 'JS']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '5' }]);
});

test('what was taken out counts once, though a third one hears of it while two lines become one', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await switchToPhoneOf('AB');
  await database.deleteData(true);
  await send();
  const work = async (name: string, boxes: number) => {
    await switchToPhoneOf(name);
    if (boxes) await pack(boxes);
    if (name === 'KB') await editValues((await lineOf('TVBOX')) as never, 'rcextra');
    vi.setSystemTime(Date.now() + 5000);
    // What follows from the answer waits for the next message.
    await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'withChanges');
  };
  await work('JS', 1);
  await work('KB', 3);
  await work('JS', 1);
  await work('AB', 0);
  for (const name of ['JS', 'KB', 'AB', 'JS', 'KB', 'AB']) {
    await switchToPhoneOf(name);
    await send();
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '5', rcextra: '1' }]);
});

test.each(
  sendingOrders.flatMap((order) => [
    [5, 'rcunits', 2, 2, { rcextra: '', rcunits: '2' }, order] as const,
    [1, 'rcextra', 1, 4, { rcextra: '1', rcunits: '' }, order] as const,
  ]),
)(
  'of %i boxes, what one counts as %s stays as he counts it while another packs',
  async (planned, column, taps, packed, said, order) => {
    await switchToPhoneOf('JS');
    await workOnBothPhones(order, async (name) => name === 'JS' && pack(planned));
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      if (name === 'KB') {
        await remcost.save({ tableID: await pack(0, 'A'), rcpacktypelist: `TVBOX,${packed}` });
        await look();
      } else for (let tap = 0; tap < taps; tap++) await editValues((await lineOf('TVBOX')) as never, column);
    });
    const boxes = { rcest: String(planned), rcact: String(packed), ...said };
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(await lineOf('TVBOX')).toMatchObject(boxes);
    }
    expect((await device.officeRows('Remcost', BOX))[0]).toMatchObject({ rcact: boxes.rcact, [column]: said[column] });
  },
);

test.each(sendingOrders)(
  'two tap "Used" on boxes that goods need, and no more are back than were out, %s first',
  async (...order) => {
    await workOnBothPhones(order, async (name) => name === 'JS' && pack(5));
    await workOnBothPhones(order, async () => {
      await setCurrentRemoval(JOB);
      await editValues((await lineOf('TVBOX')) as never, 'rcact');
    });
    expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcout: '5', rcact: '2', rcunits: '3' }]);
  },
);
