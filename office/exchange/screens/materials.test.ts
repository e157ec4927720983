import { expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { modals } from '#core/view/dialogs/modals';
import { Visit } from '#core/view/pages/visit';
import { placeQuestion, selectFurniture } from '#forms/inventory/adding/catalogueTap';
import type { CatalogueEntry } from '#forms/inventory/catalogue/catalogue';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { lines } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { materialsForm } from '#forms/materials/materialsForm';
import { resourcesForm } from '#forms/timesheet/resources/resourcesForm';
import { code } from '#records/codes/code';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { formatPacking } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { JOB, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

/** The materials follow the goods when somebody opens their page. */
async function rebuild(): Promise<void> {
  const visit = new Visit();
  await materialsForm.show({ params: { isJob: 'true' }, visit, isReturn: false });
  visit.end();
}

const wanted = { rpidnumber: JOB, inid: 'TVBOX', rcautocreate: 'Y' };

test('the materials of an estimate taken here reach the office once, and come back with their prices', async () => {
  await setCurrentRemoval(JOB);
  const before = await device.officeRows('Remcost', { rpidnumber: JOB });
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  for (let round = 0; round < 2; round++) {
    await rebuild();
    await rebuild();
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const made = await remcost.get({ rp: JOB, autocreate: 'Y' });
  const stored = await device.officeRows('Remcost', { rpidnumber: JOB });
  expect(stored.filter(({ rcautocreate }) => rcautocreate === 'Y')).toHaveLength(made.length);
  expect(stored.length).toBeGreaterThan(before.length);
  const [carton] = await device.officeRows('Remcost', wanted);
  expect(carton?.rcactrate).toBe('14.00');
  expect(made).toContainEqual(expect.objectContaining({ ...wanted, rcid: carton?.rcid, rcprice: carton?.rcprice }));
});

test("those of an inventory that came from the office are the office's own affair", async () => {
  await setCurrentRemoval(JOB);
  await rebuild();
  expect(await device.pendingChanges()).toEqual([]);
});

const tapCartons = async (mode: 'E' | 'A', taps: number) => {
  const [carton] = await code.get({ type: 'Packing', code: 'TVBOX' });
  Object.assign(inventoryState, { mode });
  placeQuestion.isAnswered = true;
  for (let tap = 0; tap < taps; tap++) await selectFurniture(carton as CatalogueEntry);
};

const surveyed = { rpidnumber: JOB, rcinvent: 'Y', rcactuals: 'E', rcest: '1' };

test.each<[string, object, () => Promise<unknown>]>([
  ['cartons that no survey has', {}, () => tapCartons('A', 2)],
  ['one carton more than the survey has', { rctype: 'Packing', inid: 'TVBOX' }, () => tapCartons('E', 1)],
  [
    'a surveyed piece that is packed anew',
    { rctype: 'Furniture', inid: 'TV' },
    async () => {
      const { tableID } = lines.all().find(({ riid }) => riid === '90001')!;
      await savePacking([tableID], formatPacking([]), formatPacking([{ code: 'TVBOX', quantity: '2' }]));
    },
  ],
])('the office prices the material of %s, and its own stay as they are', async (_, piece, work) => {
  await device.editOfficeRows('Reminvent', { ...surveyed, riid: '90001', ...piece });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  await setCurrentRemoval(JOB);
  const before = await device.officeRows('Remcost', { rpidnumber: JOB });
  await lines.open();
  await work();
  await lines.close();
  await rebuild();
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const there = await device.officeRows('Remcost', { rpidnumber: JOB });
  expect(there).toEqual([...before, expect.objectContaining({ ...wanted, rcprice: '28.00' })]);
  expect(await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' })).toMatchObject([{ rcprice: '28.00' }]);
});

test('cartons that the crew adds to the inventory are charged, and stay when the office has heard of them', async () => {
  const company = 'R10260';
  expect(await device.send({ rpidnumber: company })).toBe(true);
  await setCurrentRemoval(company);
  const [line] = await remcost.get({ rp: company, inid: 'CTN', reminvent: 'Y' });
  await remcost.save({ tableID: line?.tableID, rcest: '86' });
  await rebuild();
  for (let round = 0; round < 2; round++) {
    const [carton] = await remcost.get({ rp: company, inid: 'CTN', autocreate: 'Y' });
    expect([carton?.rcest, Number(carton?.rcprice)]).toEqual(['86', 275.2]);
    expect(await device.send({ rpidnumber: company })).toBe(true);
  }
  expect(await device.officeRows('Remcost', { rpidnumber: company, inid: 'CTN' })).toMatchObject([{ rcest: '86' }]);
});

test('what was taken out stays when the goods no longer go, and the office hears that none is needed', async () => {
  await setCurrentRemoval(JOB);
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  const [id] = await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  await rebuild();
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const [carton] = await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' });
  await remcost.save({ tableID: carton?.tableID, rcextra: '7' });
  for (const [change, rcest, price] of [
    [{ rcto: 'Not Going' }, 0, 0],
    [{ rcto: '' }, 2, 28],
    [undefined, 0, 0],
  ] as const) {
    if (change) await remcost.save({ tableID: id as never, ...change });
    else await remcost.del(id as never);
    for (let round = 0; round < 2; round++) {
      await rebuild();
      expect(await device.send({ rpidnumber: JOB })).toBe(true);
    }
    const there = await device.officeRows('Remcost', wanted);
    expect(there.map((line) => [line.rcextra, Number(line.rcest), Number(line.rcprice)])).toEqual([
      ['7', rcest, price],
    ]);
    expect(await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' })).toMatchObject([{ rcextra: '7' }]);
  }
});

test.each<[string, Record<string, string>[], string]>([
  ['what so many cost', [{ rcact: '12' }], '22.80'],
  ['what was typed with their number', [{ rcact: '12', rcprice: '5.00' }], '5.00'],
  ['what was typed before', [{ rcprice: '5.00' }, { rcact: '12' }], '5.00'],
])('tapes that are counted among the resources cost %s', async (_, forms, rcprice) => {
  await setCurrentRemoval(JOB);
  const { lines: resources, commands } = resourcesForm;
  for (const typed of forms) {
    resources.set(await remcost.get({ rp: JOB, inid: 'TAPE' }));
    resources.select(resources.rows[0]);
    fillInNextForm(typed);
    await commands.find(({ text }) => text === 'Edit')?.run?.();
  }
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  expect(await device.officeRows('Remcost', { rpidnumber: JOB, inid: 'TAPE' })).toMatchObject([
    { rcact: '12', rcprice },
  ]);
});

test('what is added for the delivery of tomorrow stands under its day', async () => {
  await setCurrentRemoval(JOB);
  await rebuild();
  const [action] = await diary.get({ rp: JOB, desc: 'Delivery' });
  const paper = await code.get({ type: 'Packing', code: 'PAPER' });
  vi.spyOn(modals, 'show').mockResolvedValueOnce({ action }).mockResolvedValueOnce(paper);
  await materialsForm.commands.find(({ text }) => text === 'Add')?.run?.();
  expect(await remcost.get({ ddid: action!.ddid })).toMatchObject([{ inid: 'PAPER', rcdateiso: action!.dddateiso }]);
});
