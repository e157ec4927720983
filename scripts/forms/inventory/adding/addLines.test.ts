import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '#core/condition/defaults';
import '#core/condition/packers';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { office, startDay } from '#records/items/remcost.fixture';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { current, setRemoval } from '#session/current';
import { lines } from '../state/lines';
import { preserved, screen } from '../state/screen';
import { deeds, idsOf } from '../state/writer';
import { addCopies, addIn, requestHere } from './addLines';
import { keepLabels, loadLabels, numbering } from './numbering';
import { openStartNumbers } from './startNumbers';
import { undoAdd } from './undo';

const NUMBERED = { UseAutoInventoryNumbers: 'Yes' };
const RUNNING = { ...NUMBERED, AllowRunningNumberFromStartingNumber: 'yes' };

const store = async (...rows: Partial<Remcost>[]) => {
  const usual = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcest: '1' };
  const ids = await remcost.save(rows.map((row) => ({ ...usual, ...row })));
  await lines.open();
  return ids as [number, ...number[]];
};

const add = (count = 1) =>
  lines.write((writer) => addIn(writer, Array(count).fill({ ctype: 'Furniture', cdesc: 'Chair' }), requestHere()));

const newOnes = async () =>
  (await remcost.getByTids(deeds.value.flatMap(idsOf).sort((a, b) => a - b))).filter((line) => line !== undefined);

beforeEach(async () => {
  await startDay();
  current.removal.tableID = (await removal.save({ rnumber: '1234' }))[0] as number;
  screen.mode = 'A';
  deeds.value = [];
  Object.assign(numbering, { tag: 1, after: undefined });
  Object.assign(preserved, { rclot: '', rctag: '', rcbarcode: '', rcpacker: '', rcpackshortcut: '' });
});

afterEach(() => vi.restoreAllMocks());

test.each([
  ['passes numbers in use', { ...RUNNING, InventoryUniqueNumber: 'yes' }, '8,10,11,12'],
  ['counts on, used or not', RUNNING, '5,6,7,8'],
  ['serves one add', NUMBERED, '5,10,11,12'],
  ['means nothing where lines get no numbers', {}, ',,,'],
])('a start number %s', async (_, settings, numbers) => {
  office(settings);
  await store(...[1, 2, 3, 5, 6, 7, 9].map((rcno) => ({ rcno: String(rcno) })));
  numbering.after = 4;
  await Promise.all([add(), add(2), add()]);
  expect((await newOnes()).map(({ rcno }) => rcno).join()).toBe(numbers);
});

test("who names a roll, and leaves the number as it is proposed, gets none that a colleague's piece has by then", async () => {
  office({ ...NUMBERED, InventoryUniqueNumber: 'yes' });
  await store({ rcno: '3' });
  const answer = { how: 'saved', row: { barcode: 'B7' }, changed: ['barcode'] } as const;
  vi.spyOn(dynamicModal, 'open').mockResolvedValueOnce(answer as never);
  await openStartNumbers();
  await store({ rcno: '4' });
  await add();
  expect(await newOnes()).toMatchObject([{ rcno: '5' }]);
});

test('lot and roll go on from the latest piece that has them: each line has a label of its own, as wide as the roll prints them', async () => {
  office({ InventoryUseLotTag: 'Yes', InventoryUseBarcodes: 'Yes' });
  const [id] = await store({ rcno: '12', rclot: 'RED', rcbarcode: '00098' }, { rcno: '3', rcbarcode: '00100' });
  loadLabels();
  await add(2);
  await addCopies(id, (stored) => ({ copies: [stored] }));
  expect((await newOnes()).map(({ rclot, rcno, rcbarcode }) => `${rclot} ${rcno} ${rcbarcode}`)).toEqual([
    'RED 13 00101',
    'RED 14 00102',
    'RED 15 00103',
  ]);
});

test('a lot is taken up with its number, and passes the tags that it has given', async () => {
  office({ InventoryUseLotTag: 'Yes' });
  const red = { rclot: 'RED', rctag: '77' };
  await store({ rclot: 'BLUE', rctag: '78', rcno: '30' }, { ...red, rcno: '2' }, { ...red, rcno: '4' });
  loadLabels();
  numbering.tag = 1;
  await add(2);
  await add();
  expect(await newOnes()).toMatchObject(['1', '3', '5'].map((rcno) => ({ ...red, rcno })));
});

test('a roll goes on where this phone has left it, whatever colleagues have labelled since, and although the app has ended', async () => {
  office({ InventoryUseLotTag: 'Yes' });
  await store({ rclot: 'RED', rctag: '77', rcno: '148' });
  loadLabels();
  await add();
  Object.assign(preserved, { rclot: 'BLUE', rctag: '78' });
  numbering.tag = 1;
  await add();
  keepLabels();
  await store({ rclot: 'RED', rctag: '77', rcno: '200' }, {});
  Object.assign(preserved, { rclot: '', rctag: '' });
  loadLabels();
  await add();
  expect((await newOnes()).map(({ rclot, rctag, rcno }) => `${rclot} ${rctag} ${rcno}`)).toEqual([
    'RED 77 149',
    'BLUE 78 1',
    'BLUE 78 2',
  ]);
});

test('a start number is used up by a lot too: it is not given again once the lot has ended', async () => {
  office({ ...NUMBERED, InventoryUseLotTag: 'Yes' });
  await lines.open();
  Object.assign(preserved, { rclot: 'RED', rctag: '77' });
  numbering.after = 0;
  await add(2);
  Object.assign(preserved, { rclot: '', rctag: '' });
  await add();
  expect((await newOnes()).map(({ rcno }) => rcno)).toEqual(['1', '2', '3']);
});

test("a barcode that was typed into one line is not the next one's", async () => {
  await store({ rcbarcode: 'X7' });
  preserved.rcbarcode = 'X7';
  await add();
  expect(await newOnes()).toMatchObject([{ rcbarcode: '' }]);
});

test("a copy keeps packing, packer and value, and has neither the office's keys nor a check-off", async () => {
  const own = { riid: '71', rcid: '72', rcunique: 'one', rchasimage: 'Yes', rcmarkoff1: 'Y', rcbarcode: '5' };
  const shared = { rcactuals: 'E', rcdesc: 'Desk', rcpacktypelist: 'WRAP,2', rcinstotal: '300', rcroom: '' };
  const handled = { rcpacker: '', rcpackshortcut: 'CP', rccondition: 'Dented', rcspecial: 'FRAG' };
  Object.assign(preserved, { rcpacker: 'Kim', rcpackshortcut: 'PBO' });
  const [id] = await store({ ...own, ...shared, ...handled });
  await addCopies(id, (stored) => ({ copies: [stored] }));
  const [copy] = await newOnes();
  expect(copy).toMatchObject({
    ...shared,
    ...handled,
    riid: '',
    rcid: '',
    rchasimage: '',
    rcmarkoff1: '',
    rcbarcode: '',
  });
  expect(copy?.rcunique).not.toBe('one');
});

test('a copy stands in no place and has no damage of its source, while the parts of a piece share both', async () => {
  const found = { rclocation: 'A-01', rclocdate: '01/02/26', rccurrentcondition: 'Chipped' };
  const [id] = await store({ ...found, rcmissing: 'Y' });
  await addCopies(id, (stored) => ({ copies: [stored] }));
  expect(await newOnes()).toMatchObject([{ rclocation: '', rclocdate: '', rccurrentcondition: '', rcmissing: '' }]);
  deeds.value = [];
  await addCopies(id, (stored) => ({ copies: [stored], change: { rcdesc: 'Part' } }));
  expect(await newOnes()).toMatchObject([{ tableID: id }, { ...found, rcmissing: '' }]);
});

test('there are no parts when their line could not be made smaller', async () => {
  const [id] = await store({ rccubetot: '2' });
  const half = { rccubetot: '1' };
  const split = addCopies(id, (stored) => {
    void remcost.del(id);
    return { copies: [{ ...stored, ...half }], change: half };
  });
  await expect(split).rejects.toThrow('no longer on this device');
  expect(await remcost.getByRp('1234')).toEqual([]);
});

test("Undo takes back the user's own lines, not those that a sync has stored since", async () => {
  await store({ rcdesc: 'Before' });
  await add(2);
  await store({ rcdesc: 'Received' });
  await Promise.all([undoAdd(), undoAdd(), undoAdd()]);
  expect((await remcost.getByRp('1234')).map(({ rcdesc }) => rcdesc)).toEqual(['Before', 'Received']);
  expect(await removal.getByRp('1234')).toMatchObject([{ rixpackages: '2' }]);
});

test("the next customer's goods go on with the roll of labels, without the last one's damage and packers", () => {
  setRemoval({ ...current.removal, tableID: 1 });
  for (const note of ['defaultCondition', 'defaultPackMethod', 'defaultPacker', 'lastPacker'] as const)
    bb.set(note, 'X');
  Object.assign(preserved, { rcpacker: 'Kim', rcpackshortcut: 'PBO', rclot: 'RED', rcbarcode: '500' });
  setRemoval();
  setRemoval({ ...current.removal, tableID: 1 });
  expect(requestHere()).toMatchObject({ condition: 'X', packMethod: 'X', packer: 'X' });
  expect(preserved.rcpacker).toBe('Kim');
  setRemoval({ ...current.removal, tableID: 2 });
  expect(requestHere()).toMatchObject({ condition: '', packMethod: '', packer: '' });
  expect(preserved).toMatchObject({ rcpacker: '', rcpackshortcut: '', rclot: 'RED', rcbarcode: '500' });
});
