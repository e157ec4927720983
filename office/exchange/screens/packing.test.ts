import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { editValues } from '#forms/materials/materialsList';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { getRecalculationMode } from '#records/items/materials/materials';
import type { QuantityColumn } from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from '../twoPhones/bothPhones';

/*
 * Two colleagues pack items of the same job. Each phone calculates from its items how much packing material the job
 * needs, such as boxes for televisions. A material has an estimated quantity (`rcest`), one that was taken out beside
 * the estimate (`rcextra`), a used one (`rcact`) and a returned one (`rcunits`). The office calculates the price.
 */

const BOX = { rpidnumber: JOB, inid: 'TVBOX' } as const;

/** As the app does when somebody opens the materials. */
const calculateMaterials = () => remcost.checkRecalc('show', getRecalculationMode(), 'true');

/** Adds an estimated ("E") or an actual ("A") item, and calculates the materials. Returns the row ID of the item. */
async function packTelevision(boxes: number, estAct = 'E'): Promise<number> {
  await setCurrentRemoval(JOB);
  const packing = { cpacktypelist: `TVBOX,,${boxes}`, rcpacktypelist: `TVBOX,${boxes}` };
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', ...packing };
  const [itemId] = (await remcost.add({ items: [television], estAct, invent: 'Y' })) as number[];
  await calculateMaterials();
  return itemId!;
}

/** Only finds lines that were added on a device. */
const readMaterial = async (materialCode: string): Promise<JobLine> =>
  (await remcost.get({ rp: JOB, reminvent: 'N' })).find((line) => line.inid === materialCode && line.rcunique)!;

/** The price "---" asks the office for the price. */
async function addMattressCover(): Promise<void> {
  await setCurrentRemoval(JOB);
  const cover = { ctype: 'Packing', ccode: 'MATT', cdesc: 'Mattress cover', cprice: '---' };
  await remcost.add({ items: [cover], rpidnumber: JOB, invent: 'N' });
}

async function tapOnCover(column: QuantityColumn, taps: number): Promise<void> {
  for (let tap = 0; tap < taps; tap++) await editValues((await readMaterial('MATT')) as never, column);
}

/** The office doesn't calculate prices during such a run. */
async function runRegularSync(): Promise<void> {
  vi.setSystemTime(Date.now() + 5000);
  expect(await sync.sendPendingChanges({ silent: true, rpidnumber: JOB })).toMatchObject({ outcome: 'done' });
}

/** Some offices also add the rate, which is the price of one piece. */
async function addMissingPricesAtOffice(rates: Record<string, string>, addsRate: boolean): Promise<void> {
  const unpricedMaterials = await device.officeRows('Remcost', { rpidnumber: JOB, rcprice: '---' });
  for (const { rcid, inid: materialCode, rcest: estimated, rcact: used } of unpricedMaterials) {
    const rcactrate = rates[materialCode!]!;
    const rcprice = (Number(rcactrate) * Number(Number(used) || estimated)).toFixed(2);
    await device.editOfficeRows('Remcost', { rcid: rcid!, rcprice, ...(addsRate && { rcactrate }) });
  }
}

/**
 * What happens to a material before the office has calculated its price, and what before the phone receives the price.
 * The expected text has the estimated quantity, the used quantity and the price.
 */
const situations: [
  description: string,
  materialCode: string,
  workBefore: () => Promise<unknown>,
  workAfter: () => Promise<unknown>,
  expected: string,
][] = [
  ['three covers are used', 'MATT', addMattressCover, () => tapOnCover('rcact', 3), '1 3 13.50'],
  ['three more covers are estimated', 'MATT', addMattressCover, () => tapOnCover('rcest', 3), '4 0 18.00'],
  ['another television is packed', 'TVBOX', () => packTelevision(2), () => packTelevision(3), '5 0 70.00'],
  [
    'the packed television no longer goes',
    'TVBOX',
    () => packTelevision(4),
    async () => {
      const [television] = (await remcost.get({ rp: JOB, reminvent: 'Y' })).filter(
        (line) => line.rcpacktypelist === 'TVBOX,4',
      );
      await remcost.save({ tableID: television!.tableID, rcto: 'Not Going' });
      await calculateMaterials();
    },
    '0 0 0.00',
  ],
  [
    'a colleague uses some of the boxes',
    'TVBOX',
    () => packTelevision(4),
    async () => {
      await switchToPhoneOf('KB');
      await packTelevision(2, 'A');
    },
    '4 2 28.00',
  ],
  [
    'three more covers are estimated and the office corrects the price',
    'MATT',
    async () => {
      await addMattressCover();
      await runRegularSync();
      await addMissingPricesAtOffice({ MATT: '4.50' }, true);
    },
    async () => {
      await tapOnCover('rcest', 3);
      const [{ rcid } = {}] = await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' });
      await device.editOfficeRows('Remcost', { rcid: rcid!, rcactrate: '5.00', rcprice: '5.00' });
    },
    '4 0 20.00',
  ],
];

test.each(situations.flatMap((situation) => [true, false].map((addsRate) => [...situation, addsRate] as const)))(
  'if %s after the office has calculated a price, the material gets the price of its new quantity',
  async (_, materialCode, workBefore, workAfter, expected, addsRate) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
    await workBefore();
    await runRegularSync();
    await addMissingPricesAtOffice({ MATT: '4.50', TVBOX: '14.00' }, addsRate);
    await workAfter();
    for (let round = 0; round < 2; round++) await runRegularSync();
    const formatMaterial = ({ rcest, rcact, rcprice }: Partial<JobLine>) => [rcest, rcact || 0, rcprice].join(' ');
    const officeMaterials = await device.officeRows('Remcost', { rpidnumber: JOB, inid: materialCode });
    expect(officeMaterials.map(formatMaterial)).toEqual([expected]);
    expect(formatMaterial(await readMaterial(materialCode))).toBe(expected);
    expect(await device.pendingChanges()).toEqual([]);
  },
);

test('if a colleague uses boxes without knowing the estimate, one line has both quantities and the price', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  await packTelevision(4);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  // Five minutes later, the colleague still hasn't received the estimate.
  vi.setSystemTime(Date.now() + 300_000);
  await switchToPhoneOf('KB');
  await packTelevision(2, 'A');
  await runRegularSync();
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '4', rcact: '2', rcprice: '28.00' }]);
});

test('materials that change because the items of a colleague have arrived are sent in the same run', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const packOnPhoneOf = async (name: string, boxes: number) => {
    await switchToPhoneOf(name);
    await packTelevision(boxes, 'A');
  };
  await packOnPhoneOf('JS', 1);
  await packOnPhoneOf('KB', 1);
  await device.simulateFault({ lose: true });
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await packOnPhoneOf('KB', 3);
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await runRegularSync();
    expect(await device.pendingChanges()).toEqual([]);
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcact: '5' }]);
});

test.each([
  ['3.00', '4.50'],
  ['0.00', '0.00'],
])('a price that a user has typed (%s) stays, whatever the office changes in the same line', async (...testCase) => {
  const [typedPrice, officeRate] = testCase;
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await addMattressCover();
  await runRegularSync();
  const [{ rcid = '' } = {}] = await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' });
  await device.editOfficeRows('Remcost', { rcid, rcactrate: officeRate, rcprice: '4.50' });
  await runRegularSync();
  await remcost.save({ tableID: (await readMaterial('MATT')).tableID, rcprice: typedPrice });
  await device.editOfficeRows('Remcost', { rcid, rcest: '2' });
  for (let round = 0; round < 2; round++) await runRegularSync();
  expect(await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'MATT' })).toMatchObject([
    { rcprice: typedPrice },
  ]);
  expect(await device.pendingChanges()).toEqual([]);
});

test('a quantity that the office has entered stays until a colleague packs something or somebody opens the materials', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const expectBoxes = async (rcest: string) => {
    for (let round = 0; round < 2; round++) await runRegularSync();
    expect([(await device.officeRows('Remcost', BOX))[0], await readMaterial('TVBOX')]).toMatchObject([
      { rcest },
      { rcest },
    ]);
  };
  await packTelevision(3);
  await expectBoxes('3');
  await packTelevision(5);
  await expectBoxes('8');
  // The office orders 12 boxes. It also changes an item, but not how it is packed.
  const [{ rcid = '' } = {}] = await device.officeRows('Remcost', BOX);
  await device.editOfficeRows('Remcost', { rcid, rcest: '12' });
  await device.editOfficeRows('Reminvent', { riid: '50094', rccondition: 'Scratched' });
  await expectBoxes('12');
  await switchToPhoneOf('KB');
  await packTelevision(2);
  await runRegularSync();
  await switchToPhoneOf('JS');
  await expectBoxes('10');
  await device.editOfficeRows('Remcost', { rcid, rcest: '12' });
  await expectBoxes('12');
  await setCurrentRemoval(JOB);
  await calculateMaterials();
  await expectBoxes('10');
});

test.each(sendingOrders)(
  'the materials include the items of both colleagues, if %s sends first and then %s',
  async (...order) => {
    const boxes = { JS: 2, KB: 3 };
    const expectBoxesEverywhere = async (rcest: string) => {
      const expectedLines = [expect.objectContaining({ rcest, rcextra: '2' })];
      expect(await device.officeRows('Remcost', BOX)).toEqual(expectedLines);
      for (const name of order) {
        await switchToPhoneOf(name);
        expect([await readMaterial('TVBOX')]).toEqual(expectedLines);
        expect(await device.pendingChanges()).toEqual([]);
      }
    };
    await workOnBothPhones(order, async (name) => {
      await packTelevision(boxes[name as keyof typeof boxes]);
      await editValues((await readMaterial('TVBOX')) as never, 'rcextra');
    });
    await expectBoxesEverywhere('5');
    // Now both phones have the same line, and both continue to pack.
    await workOnBothPhones(order, () => packTelevision(1));
    await expectBoxesEverywhere('7');
  },
);

test('the materials include the items of both colleagues, even if their phones have first only sent', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await packTelevision(3);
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

test('the materials include the items of both colleagues, even if the office replies only "TRUE" to one', async () => {
  for (const [name, boxes] of [
    ['JS', 2],
    ['KB', 3],
  ] as const) {
    await switchToPhoneOf(name);
    await packTelevision(boxes);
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

test('a box that was taken out is counted once, even if a third phone receives it while two lines are merged', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await switchToPhoneOf('AB');
  await database.deleteData(true);
  await runRegularSync();
  const packAndSend = async (name: string, boxes: number) => {
    await switchToPhoneOf(name);
    if (boxes) await packTelevision(boxes);
    if (name === 'KB') await editValues((await readMaterial('TVBOX')) as never, 'rcextra');
    vi.setSystemTime(Date.now() + 5000);
    // A single request: changes that result from its reply stay pending until the next one.
    await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'withChanges');
  };
  await packAndSend('JS', 1);
  await packAndSend('KB', 3);
  await packAndSend('JS', 1);
  await packAndSend('AB', 0);
  for (const name of ['JS', 'KB', 'AB', 'JS', 'KB', 'AB']) {
    await switchToPhoneOf(name);
    await runRegularSync();
  }
  expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcest: '5', rcextra: '1' }]);
});

test.each(
  sendingOrders.flatMap((order) => [
    [5, 'rcunits', 2, 2, { rcextra: '', rcunits: '2' }, order] as const,
    [1, 'rcextra', 1, 4, { rcextra: '1', rcunits: '' }, order] as const,
  ]),
)(
  'with %i estimated boxes, the quantity "%s" stays as one user has counted it while a colleague uses some',
  async (estimated, column, taps, used, countedQuantities, order) => {
    await switchToPhoneOf('JS');
    await workOnBothPhones(order, async (name) => name === 'JS' && packTelevision(estimated));
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      if (name === 'KB') {
        await remcost.save({ tableID: await packTelevision(0, 'A'), rcpacktypelist: `TVBOX,${used}` });
        await calculateMaterials();
      } else for (let tap = 0; tap < taps; tap++) await editValues((await readMaterial('TVBOX')) as never, column);
    });
    const expectedBoxes = { rcest: String(estimated), rcact: String(used), ...countedQuantities };
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(await readMaterial('TVBOX')).toMatchObject(expectedBoxes);
    }
    expect((await device.officeRows('Remcost', BOX))[0]).toMatchObject({
      rcact: expectedBoxes.rcact,
      [column]: countedQuantities[column],
    });
  },
);

test.each(sendingOrders)(
  'if two colleagues each count one used box of five, two are used and three are returned (%s sends first, then %s)',
  async (...order) => {
    await workOnBothPhones(order, async (name) => name === 'JS' && packTelevision(5));
    await workOnBothPhones(order, async () => {
      await setCurrentRemoval(JOB);
      await editValues((await readMaterial('TVBOX')) as never, 'rcact');
    });
    expect(await device.officeRows('Remcost', BOX)).toMatchObject([{ rcout: '5', rcact: '2', rcunits: '3' }]);
  },
);
