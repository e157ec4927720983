import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '#core/condition/defaults';
import '#core/condition/packers';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { current, setCurrentDefaults, setRemoval } from '#session/current';
import { addProduct } from '../assets/products';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { addCopies, addLines, getNewLineDefaults } from './addLines';
import { loadLabels, nextLabels, saveLabels } from './numbering';
import { openStartNumbers } from './startNumbers';
import { clearAdditions, undoAdd } from './undo';

const NUMBERED = { UseAutoInventoryNumbers: 'Yes' };
const RUNNING = { ...NUMBERED, AllowRunningNumberFromStartingNumber: 'yes' };

const store = async (...rows: Partial<Remcost>[]) => {
  const usual = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcest: '1' };
  const ids = await remcost.save(rows.map((row) => ({ ...usual, ...row })));
  last = Math.max(...ids);
  await lines.open();
  return ids as [number, ...number[]];
};

const add = (count = 1) =>
  lines.write((writer) =>
    addLines(writer, Array(count).fill({ ctype: 'Furniture', cdesc: 'Chair' }), getNewLineDefaults()),
  );

let last = 0;
/** What has come since the last `store`. */
const newOnes = async () => (await remcost.get({ rp: '1234', noSort: true })).filter(({ tableID }) => tableID > last);

beforeEach(async () => {
  await prepareTestDevice();
  current.removal.tableID = (await removal.save({ rnumber: '1234' }))[0] as number;
  inventoryState.mode = 'A';
  clearAdditions();
  Object.assign(nextLabels, { rclot: '', rctag: '', rcbarcode: '', tag: 1, startAfter: undefined });
  storage.clear();
  last = 0;
});

afterEach(() => vi.restoreAllMocks());

test.each([
  ['passes numbers in use', { ...RUNNING, InventoryUniqueNumber: 'yes' }, '8,10,11,12'],
  ['counts on, used or not', RUNNING, '5,6,7,8'],
  ['serves one add', NUMBERED, '5,10,11,12'],
  ['means nothing where lines get no numbers', {}, ',,,'],
])('a start number %s', async (_, settings, numbers) => {
  configureOffice(settings);
  await store(...[1, 2, 3, 5, 6, 7, 9].map((rcno) => ({ rcno: String(rcno) })));
  nextLabels.startAfter = 4;
  await Promise.all([add(), add(2), add()]);
  expect((await newOnes()).map(({ rcno }) => rcno).join()).toBe(numbers);
});

test("who names a roll, and leaves the number as it is proposed, gets none that a colleague's piece has by then", async () => {
  configureOffice({ ...NUMBERED, InventoryUniqueNumber: 'yes' });
  await store({ rcno: '3' });
  const answer = { status: 'saved', row: { barcode: 'B7' }, changedColumns: ['barcode'] } as const;
  vi.spyOn(dynamicModal, 'open').mockResolvedValueOnce(answer as never);
  await openStartNumbers();
  await store({ rcno: '4' });
  await add();
  expect(await newOnes()).toMatchObject([{ rcno: '5' }]);
});

test.each([
  ['1.20', '1.20'],
  ['', '0.85'],
  ['0.00', '0.85'],
])('a product that has a volume of its own of "%s" is added with %s', async (ccube, rccube) => {
  const product = { ctype: 'Object', ccode: 'DESK', cdesc: 'Desk', cmeters: '0.85', ccube };
  await lines.open();
  await lines.write((writer) => addProduct(writer, product, getNewLineDefaults()));
  expect(await newOnes()).toMatchObject([{ rccube }]);
});

test('one roll serves several customers in a day, also after a restart: no label of it is given twice', async () => {
  configureOffice({ InventoryUseBarcodes: 'Yes' });
  const restart = () => {
    saveLabels();
    nextLabels.rcbarcode = '';
  };
  const open = async (rnumber: string) => {
    current.removal = { ...current.removal, rnumber };
    await lines.open();
    loadLabels();
  };
  await store({ rcbarcode: '00400' }, { rpidnumber: '77', rcbarcode: '00099' });
  loadLabels();
  await add();
  expect(await newOnes()).toMatchObject([{ rcbarcode: '' }]);
  nextLabels.rcbarcode = '00098';
  await add(2);
  restart();
  await open('88');
  await add();
  restart();
  await open('1234');
  await add();
  const given = await remcost.get([{ name: 'tableID', op: 'gt', val: last }], { order: 'tableID' });
  expect(given.map(({ rpidnumber, rcbarcode }) => `${rpidnumber} ${rcbarcode}`)).toEqual([
    '1234 ',
    '1234 00098',
    '1234 00100',
    '88 00101',
    '1234 00102',
  ]);
});

test('a lot is taken up with its number, and passes the tags that it has given', async () => {
  configureOffice({ InventoryUseLotTag: 'Yes' });
  const red = { rclot: 'RED', rctag: '77' };
  await store({ rclot: 'BLUE', rctag: '78', rcno: '30' }, { ...red, rcno: '2' }, { ...red, rcno: '4' });
  loadLabels();
  nextLabels.tag = 1;
  await add(2);
  await add();
  expect(await newOnes()).toMatchObject(['1', '3', '5'].map((rcno) => ({ ...red, rcno })));
});

test('a lot goes on where this phone has left it, whatever colleagues have labelled since, and although the app has ended', async () => {
  configureOffice({ InventoryUseLotTag: 'Yes' });
  await store({ rclot: 'RED', rctag: '77', rcno: '148' });
  loadLabels();
  await add();
  Object.assign(nextLabels, { rclot: 'BLUE', rctag: '78' });
  nextLabels.tag = 1;
  await add();
  saveLabels();
  await store({ rclot: 'RED', rctag: '77', rcno: '200' }, {});
  Object.assign(nextLabels, { rclot: '', rctag: '' });
  loadLabels();
  await add();
  expect((await newOnes()).map(({ rclot, rctag, rcno }) => `${rclot} ${rctag} ${rcno}`)).toEqual(['BLUE 78 2']);
});

test('pieces of a customer who has no lots get none of the last customer', async () => {
  configureOffice({ ...NUMBERED, InventoryUseLotTag: 'Yes' });
  await store({ rcno: '35' });
  Object.assign(nextLabels, { rclot: 'RED', rctag: '77' });
  loadLabels();
  await add();
  expect(await newOnes()).toMatchObject([{ rclot: '', rctag: '', rcno: '36' }]);
});

test('a start number is used up by a lot too: it is not given again once the lot has ended', async () => {
  configureOffice({ ...NUMBERED, InventoryUseLotTag: 'Yes' });
  await lines.open();
  Object.assign(nextLabels, { rclot: 'RED', rctag: '77' });
  nextLabels.startAfter = 0;
  await add(2);
  Object.assign(nextLabels, { rclot: '', rctag: '' });
  await add();
  expect((await newOnes()).map(({ rcno }) => rcno)).toEqual(['1', '2', '3']);
});

test("a copy keeps packing, packer and value, and has neither the office's keys nor a check-off", async () => {
  const own = { riid: '71', rcid: '72', rcunique: 'one', rchasimage: 'Yes', rcmarkoff1: 'Y', rcbarcode: '5' };
  const shared = { rcactuals: 'E', rcdesc: 'Desk', rcpacktypelist: 'WRAP,2', rcinstotal: '300', rcroom: '' };
  const handled = { rcpacker: '', rcpackshortcut: 'CP', rccondition: 'Dented', rcspecial: 'FRAG' };
  bb.set('lastPacker', 'Kim');
  bb.set('lastPackMethod', 'PBO');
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
  await addCopies(id, (stored) => ({ copies: [stored], change: { rcdesc: 'Part' } }));
  expect((await newOnes()).at(-1)).toMatchObject({ ...found, rcmissing: '' });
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

test('what was set for new items holds in the next job, before what was last used; no logout leaves any', () => {
  Object.assign(nextLabels, { rclot: 'RED', rcbarcode: '500' });
  bb.set('lastPacker', 'Kim');
  bb.set('lastPackMethod', 'PBO');
  setRemoval({ ...current.removal, tableID: 2 });
  expect(getNewLineDefaults()).toMatchObject({ condition: '', packMethod: 'PBO', packer: 'Kim' });
  for (const note of ['defaultCondition', 'defaultPackMethod', 'defaultPacker'] as const) bb.set(note, 'X');
  setRemoval({ ...current.removal, tableID: 3 });
  expect(getNewLineDefaults()).toMatchObject({ condition: 'X', packMethod: 'X', packer: 'X' });
  setCurrentDefaults();
  expect(getNewLineDefaults()).toMatchObject({ condition: '', packMethod: '', packer: '' });
});
