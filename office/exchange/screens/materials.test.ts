/*
 * Runs the screens that add and calculate packing materials on a test device, and checks the
 * result both there and at its office. The usual path is to change the inventory or a material
 * line, open the materials page so that the lines are calculated, and send the job. The lines
 * stored on the device (`remcost`) are then compared with the office's rows. Several tests repeat
 * calculating and sending, since a second pass starts from lines that the office already knows and
 * must neither duplicate them nor change their prices.
 */
import { expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { modals } from '#core/view/dialogs/modals';
import { PageVisit } from '#core/view/pages/visit';
import { placeQuestion, selectFurniture } from '#forms/inventory/adding/catalogueTap';
import type { CatalogueEntry } from '#forms/inventory/catalogue/catalogue';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { materialsForm } from '#forms/materials/materialsForm';
import { resourcesForm } from '#forms/timesheet/resources/resourcesForm';
import { code } from '#records/codes/code';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { formatPacking } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { JOB, startDeviceWithJobs } from '../testDevice';

/*
 * The app calculates from the inventory which packing materials a job needs. For example, a television needs two boxes
 * with the code "TVBOX". The office calculates the prices of the materials.
 */

const device = await startDeviceWithJobs(JOB);

/** The page calculates the materials again from the inventory. */
async function openMaterialsPage(): Promise<void> {
  const visit = new PageVisit();
  await materialsForm.show({ params: { isJob: 'true' }, visit, isReturn: false });
  visit.end();
}

/**
 * The packing list names the box code and the quantity 2. At the rate of 14.00 that the first test
 * expects, the boxes of one television cost 2 × 14.00 = 28.00.
 */
const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };

/**
 * `rcautocreate` tells a calculated line from an inventory item with the same code. The object
 * serves both as a search key for office rows and as part of an expected line.
 */
const calculatedBoxes = { rpidnumber: JOB, inid: 'TVBOX', rcautocreate: 'Y' };

test('the materials of an item that the crew has added are sent only once, and then have the office’s prices', async () => {
  await setCurrentRemoval(JOB);
  const officeLinesBefore = await device.officeRows('Remcost', { rpidnumber: JOB });
  await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  // Opening the page twice before sending repeats the calculation while the lines are still
  // unsent. The second round repeats it after the office has received them. Either could add the
  // same material again.
  for (let round = 0; round < 2; round++) {
    await openMaterialsPage();
    await openMaterialsPage();
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const storedMaterials = await remcost.get({ rp: JOB, autocreate: 'Y' });
  const officeLines = await device.officeRows('Remcost', { rpidnumber: JOB });
  expect(officeLines.filter(({ rcautocreate }) => rcautocreate === 'Y')).toHaveLength(storedMaterials.length);
  // The counts above would also be equal if neither side had a calculated line, so the office must
  // have gained lines too.
  expect(officeLines.length).toBeGreaterThan(officeLinesBefore.length);
  const [officeBoxes] = await device.officeRows('Remcost', calculatedBoxes);
  expect(officeBoxes?.rcactrate).toBe('14.00');
  // After sending, the device's line must carry the id and the price of the office's row.
  expect(storedMaterials).toContainEqual(
    expect.objectContaining({ ...calculatedBoxes, rcid: officeBoxes?.rcid, rcprice: officeBoxes?.rcprice }),
  );
});

test('the materials of an inventory from the office are not sent, because the office calculates them itself', async () => {
  await setCurrentRemoval(JOB);
  await openMaterialsPage();
  // A calculated line among the pending changes would reach the office beside the one that it
  // calculates itself.
  expect(await device.pendingChanges()).toEqual([]);
});

/** "E" is the estimated inventory, and "A" the actual one. */
const tapOnBox = async (mode: 'E' | 'A', taps: number) => {
  const [box] = await code.get({ type: 'Packing', code: 'TVBOX' });
  // The mode decides whether the taps count for the estimated or the actual inventory.
  Object.assign(inventoryState, { mode });
  // No user is there to answer the question, so it counts as answered before the first tap.
  placeQuestion.isAnswered = true;
  for (let tap = 0; tap < taps; tap++) await selectFurniture(box as CatalogueEntry);
};

/**
 * The cases reach two boxes in different ways: two actual taps, one estimated box plus one tap, or
 * one estimated television that gets a packing of two boxes. Each case overrides the values that
 * it needs.
 */
const estimatedItem = { rpidnumber: JOB, rcinvent: 'Y', rcactuals: 'E', rcest: '1' };

// In each case, the job needs two boxes afterwards.
test.each<[string, object, () => Promise<unknown>]>([
  ['two boxes that were not estimated', {}, () => tapOnBox('A', 2)],
  ['one more box than was estimated', { rctype: 'Packing', inid: 'TVBOX' }, () => tapOnBox('E', 1)],
  [
    'an estimated item that is now packed in boxes',
    { rctype: 'Furniture', inid: 'TV' },
    async () => {
      // The office's edit is known by its `riid`, but `savePacking` needs the device's own
      // `tableID`. The lookup works on the opened inventory, which is why the work runs between
      // opening and closing it.
      const { tableID } = inventoryItems.all().find(({ riid }) => riid === '90001')!;
      await savePacking([tableID], formatPacking([]), formatPacking([{ code: 'TVBOX', quantity: '2' }]));
    },
  ],
])('the office prices the boxes for %s, and its other materials stay as they are', async (_, itemValues, work) => {
  await device.editOfficeRows('Reminvent', { ...estimatedItem, riid: '90001', ...itemValues });
  // This sending also brings the office's edit to the device. The lines for comparison are read
  // after it, so that they include whatever the edit itself has caused.
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  await setCurrentRemoval(JOB);
  const officeLinesBefore = await device.officeRows('Remcost', { rpidnumber: JOB });
  await inventoryItems.open();
  await work();
  await inventoryItems.close();
  await openMaterialsPage();
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const officeLines = await device.officeRows('Remcost', { rpidnumber: JOB });
  // The earlier lines must be unchanged and in the same order, followed by exactly one line for
  // the boxes. A second line for the same boxes would fail here.
  expect(officeLines).toEqual([
    ...officeLinesBefore,
    expect.objectContaining({ ...calculatedBoxes, rcprice: '28.00' }),
  ]);
  expect(await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' })).toMatchObject([{ rcprice: '28.00' }]);
});

test('cartons that the crew adds are charged at once, and their price stays the same after sending', async () => {
  const jobWithCartons = 'R10260';
  expect(await device.send({ rpidnumber: jobWithCartons })).toBe(true);
  await setCurrentRemoval(jobWithCartons);
  // The job has cartons both as an inventory item and as a calculated material. The quantity is
  // changed on the item, and the calculated line has to follow.
  const [cartonItem] = await remcost.get({ rp: jobWithCartons, inid: 'CTN', reminvent: 'Y' });
  await remcost.save({ tableID: cartonItem?.tableID, rcest: '86' });
  await openMaterialsPage();
  for (let round = 0; round < 2; round++) {
    const [cartons] = await remcost.get({ rp: jobWithCartons, inid: 'CTN', autocreate: 'Y' });
    // 86 cartons at 3.20 are 275.20. The first round checks the price before the new quantity is
    // sent, the second one after it. The price is compared as a number, so trailing zeros do not
    // matter.
    expect([cartons?.rcest, Number(cartons?.rcprice)]).toEqual(['86', 275.2]);
    expect(await device.send({ rpidnumber: jobWithCartons })).toBe(true);
  }
  expect(await device.officeRows('Remcost', { rpidnumber: jobWithCartons, inid: 'CTN' })).toMatchObject([
    { rcest: '86' },
  ]);
});

test('if a packed item no longer goes, no boxes are needed, but those that the crew has taken out still count', async () => {
  await setCurrentRemoval(JOB);
  const [televisionId] = await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  await openMaterialsPage();
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const [boxes] = await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' });
  // The crew has taken out 7 boxes beside the estimate.
  await remcost.save({ tableID: boxes?.tableID, rcextra: '7' });
  // The steps build on each other: the television stays behind, goes again, and is finally
  // deleted, for which `undefined` stands. The price covers the needed boxes alone: 2 × 14.00 =
  // 28, without the 7 that were taken out.
  for (const [change, neededBoxes, price] of [
    [{ rcto: 'Not Going' }, 0, 0],
    [{ rcto: '' }, 2, 28],
    [undefined, 0, 0],
  ] as const) {
    if (change) await remcost.save({ tableID: televisionId as never, ...change });
    else await remcost.del(televisionId as never);
    for (let round = 0; round < 2; round++) {
      await openMaterialsPage();
      expect(await device.send({ rpidnumber: JOB })).toBe(true);
    }
    const officeBoxes = await device.officeRows('Remcost', calculatedBoxes);
    // There must be exactly one line, even when no boxes are needed. If it were removed, the 7
    // boxes would be lost with it.
    expect(officeBoxes.map((line) => [line.rcextra, Number(line.rcest), Number(line.rcprice)])).toEqual([
      ['7', neededBoxes, price],
    ]);
    expect(await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' })).toMatchObject([{ rcextra: '7' }]);
  }
});

test.each<[string, Record<string, string>[], string]>([
  ['the price of this quantity', [{ rcact: '12' }], '22.80'],
  ['the price that the user has typed with the quantity', [{ rcact: '12', rcprice: '5.00' }], '5.00'],
  ['the price that the user has typed before', [{ rcprice: '5.00' }, { rcact: '12' }], '5.00'],
])(
  'if the user enters on the resources page that 12 tapes were used, they have %s',
  async (_, forms, expectedPrice) => {
    await setCurrentRemoval(JOB);
    const { lines: resources, commands } = resourcesForm;
    for (const typedTexts of forms) {
      // The rows are loaded again for each form, so that the second edit starts from the price
      // that the first one has stored. Without a typed price, 12 tapes at 1.90 are 22.80.
      resources.set(await remcost.get({ rp: JOB, inid: 'TAPE' }));
      resources.select(resources.rows[0]);
      // The texts must be ready before the command runs, because the command opens the form.
      fillInNextForm(typedTexts);
      await commands.find(({ text }) => text === 'Edit')?.run?.();
    }
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    expect(await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'TAPE' })).toMatchObject([
      { rcact: '12', rcprice: expectedPrice },
    ]);
  },
);

test('a material that is added to the delivery of tomorrow gets its date', async () => {
  await setCurrentRemoval(JOB);
  await openMaterialsPage();
  const [delivery] = await diary.get({ rp: JOB, desc: 'Delivery' });
  // The whole list is kept, as it is the answer of the dialog for materials. The dialog for diary
  // entries answers with an object instead.
  const paper = await code.get({ type: 'Packing', code: 'PAPER' });
  // The user first selects the diary entry, and then the material.
  vi.spyOn(modals, 'show').mockResolvedValueOnce({ diaryEntry: delivery }).mockResolvedValueOnce(paper);
  await materialsForm.commands.find(({ text }) => text === 'Add')?.run?.();
  // The search by `ddid` shows that the line belongs to the delivery, and the date must be that of
  // the delivery rather than the current day.
  expect(await remcost.get({ ddid: delivery!.ddid })).toMatchObject([
    { inid: 'PAPER', rcdateiso: delivery!.dddateiso },
  ]);
});
