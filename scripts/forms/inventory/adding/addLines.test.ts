/*
 * Runs the adding, copying, splitting and undoing of inventory items against a test device that is
 * prepared before each test. `storeLines` writes rows straight through `remcost`, while new items
 * go through `inventoryItems.write`, and `readNewLines` tells the two apart by row ID. Numbers,
 * lots and barcodes depend on the shared `nextLabels`, so the order of storing rows, loading
 * labels and adding items matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '#core/condition/defaults';
import '#core/condition/packers';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { JobLine } from '#database/rows';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { current, setCurrentDefaults, setRemoval } from '#session/current';
import { addProduct } from '../assets/products';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { addCopies, addInventoryItems, getNewItemDefaults } from './addLines';
import { loadNextLabels, nextLabels, saveNextLabels } from './numbering';
import { editStartNumbers } from './startNumbers';
import { clearAdditions, undoAdd } from './undo';

const NUMBERED = { UseAutoInventoryNumbers: 'Yes' };
const RUNNING = { ...NUMBERED, AllowRunningNumberFromStartingNumber: 'yes' };

/** Stores items like those that the server sends from other devices. */
const storeLines = async (...rows: Partial<JobLine>[]) => {
  const defaults = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcest: '1' };
  const ids = await remcost.save(rows.map((row) => ({ ...defaults, ...row })));
  lastStoredId = Math.max(...ids);
  await inventoryItems.open();
  return ids as [number, ...number[]];
};

const addChairs = (count = 1) =>
  inventoryItems.write((writer) =>
    addInventoryItems(writer, Array(count).fill({ ctype: 'Furniture', cdesc: 'Chair' }), getNewItemDefaults()),
  );

/**
 * New rows get higher IDs than this. A second `storeLines` raises it, so items added before that
 * call are no longer returned.
 */
let lastStoredId = 0;
/** Returns the lines that were added since the last `storeLines`. */
const readNewLines = async () =>
  (await remcost.get({ rp: '1234', noSort: true })).filter(({ tableID }) => tableID > lastStoredId);

beforeEach(async () => {
  await prepareTestDevice();
  current.removal.tableID = (await removal.save({ rnumber: '1234' }))[0] as number;
  inventoryState.mode = 'A';
  clearAdditions();
  // `undefined` means that no start number is set. Zero is a real value, after which the first
  // item gets number 1.
  Object.assign(nextLabels, { lotColour: '', lotNumber: '', barcode: '', itemNumber: 1, numberBeforeStart: undefined });
  storage.clear();
  lastStoredId = 0;
});

afterEach(() => vi.restoreAllMocks());

// The job already has 1, 2, 3, 5, 6, 7 and 9. With unique numbers, counting from 5 passes 5 to 7
// and gives 8, then passes 9 and gives 10 to 12. Without them, it gives 5 to 8. If the start
// number is only for the next item, the others follow the highest number, 9.
test.each([
  [
    'all new items are numbered from there, but skip numbers in use',
    { ...RUNNING, InventoryUniqueNumber: 'yes' },
    '8,10,11,12',
  ],
  ['all new items are numbered from there, even with numbers in use', RUNNING, '5,6,7,8'],
  ['only the next item gets it', NUMBERED, '5,10,11,12'],
  ['new items get no number if the office does not number them', {}, ',,,'],
])('after the user has entered the start number 5, %s', async (_, settings, numbers) => {
  configureOffice(settings);
  await storeLines(...[1, 2, 3, 5, 6, 7, 9].map((rcno) => ({ rcno: String(rcno) })));
  nextLabels.numberBeforeStart = 4;
  // The three writes overlap, yet each must take account of the numbers that the one before it has
  // given.
  await Promise.all([addChairs(), addChairs(2), addChairs()]);
  expect((await readNewLines()).map(({ rcno }) => rcno).join()).toBe(numbers);
});

test('if the user keeps the proposed start number, the next item skips it once a colleague has used it', async () => {
  configureOffice({ ...NUMBERED, InventoryUniqueNumber: 'yes' });
  await storeLines({ rcno: '3' });
  // Only the barcode is listed as changed, so the start number stays a mere proposal. After item 3
  // that is 4, which the colleague then takes.
  const answer = { status: 'saved', row: { barcode: 'B7' }, changedColumns: ['barcode'] } as const;
  vi.spyOn(dynamicModal, 'open').mockResolvedValueOnce(answer as never);
  await editStartNumbers();
  await storeLines({ rcno: '4' });
  await addChairs();
  expect(await readNewLines()).toMatchObject([{ rcno: '5' }]);
});

// "0.00" is a truthy text, so a check for an empty text alone would add the desk without a volume.
test.each([
  ['1.20', '1.20'],
  ['', '0.85'],
  ['0.00', '0.85'],
])('a product whose own volume is "%s" is added with the volume %s', async (ccube, rccube) => {
  const product = { ctype: 'Object', ccode: 'DESK', cdesc: 'Desk', cmeters: '0.85', ccube };
  await inventoryItems.open();
  await inventoryItems.write((writer) => addProduct(writer, product, getNewItemDefaults()));
  expect(await readNewLines()).toMatchObject([{ rccube }]);
});

test('a roll of barcodes continues in the next job and after a restart, and no barcode is used twice', async () => {
  configureOffice({ InventoryUseBarcodes: 'Yes' });
  // Emptying the barcode in memory imitates the restart, so the roll can only continue from what
  // was saved.
  const restart = () => {
    saveNextLabels();
    nextLabels.barcode = '';
  };
  const open = async (rnumber: string) => {
    current.removal = { ...current.removal, rnumber };
    await inventoryItems.open();
    loadNextLabels();
  };
  // The roll only begins once a barcode is set, so the first chair has none, although 00400 is
  // stored. From 00098, the next chair skips 00099, which job 77 uses, and gets 00100. Jobs 88 and
  // 1234 continue with 00101 and 00102, and the leading zeros are kept.
  await storeLines({ rcbarcode: '00400' }, { rpidnumber: '77', rcbarcode: '00099' });
  loadNextLabels();
  await addChairs();
  expect(await readNewLines()).toMatchObject([{ rcbarcode: '' }]);
  nextLabels.barcode = '00098';
  await addChairs(2);
  restart();
  await open('88');
  await addChairs();
  restart();
  await open('1234');
  await addChairs();
  const newLines = await remcost.get([{ name: 'tableID', op: 'gt', val: lastStoredId }], { order: 'tableID' });
  expect(newLines.map(({ rpidnumber, rcbarcode }) => `${rpidnumber} ${rcbarcode}`)).toEqual([
    '1234 ',
    '1234 00098',
    '1234 00100',
    '88 00101',
    '1234 00102',
  ]);
});

test('new items continue the lot of the latest item, and skip the numbers that the lot already has', async () => {
  configureOffice({ InventoryUseLotTag: 'Yes' });
  const red = { rclot: 'RED', rctag: '77' };
  await storeLines({ rclot: 'BLUE', rctag: '78', rcno: '30' }, { ...red, rcno: '2' }, { ...red, rcno: '4' });
  loadNextLabels();
  // Counting from 1, the chairs get 1, 3 and 5, because the red lot already has 2 and 4. Number 30
  // belongs to the blue lot and has no effect.
  nextLabels.itemNumber = 1;
  await addChairs(2);
  await addChairs();
  expect(await readNewLines()).toMatchObject(['1', '3', '5'].map((rcno) => ({ ...red, rcno })));
});

test('a lot continues where this phone has left it, even after a restart and if colleagues have added items', async () => {
  configureOffice({ InventoryUseLotTag: 'Yes' });
  await storeLines({ rclot: 'RED', rctag: '77', rcno: '148' });
  loadNextLabels();
  await addChairs();
  Object.assign(nextLabels, { lotColour: 'BLUE', lotNumber: '78' });
  nextLabels.itemNumber = 1;
  await addChairs();
  saveNextLabels();
  // These rows are now the latest of the job, one in the red lot and one without a lot. The saved
  // labels must win over both: blue 78 has given number 1, so 2 follows.
  await storeLines({ rclot: 'RED', rctag: '77', rcno: '200' }, {});
  Object.assign(nextLabels, { lotColour: '', lotNumber: '' });
  loadNextLabels();
  await addChairs();
  expect((await readNewLines()).map(({ rclot, rctag, rcno }) => `${rclot} ${rctag} ${rcno}`)).toEqual(['BLUE 78 2']);
});

test('new items do not get the lot of the last customer if the items of this job have no lots', async () => {
  configureOffice({ ...NUMBERED, InventoryUseLotTag: 'Yes' });
  await storeLines({ rcno: '35' });
  Object.assign(nextLabels, { lotColour: 'RED', lotNumber: '77' });
  loadNextLabels();
  await addChairs();
  expect(await readNewLines()).toMatchObject([{ rclot: '', rctag: '', rcno: '36' }]);
});

test('a start number no longer applies once items were added to a lot', async () => {
  configureOffice({ ...NUMBERED, InventoryUseLotTag: 'Yes' });
  await inventoryItems.open();
  Object.assign(nextLabels, { lotColour: 'RED', lotNumber: '77' });
  nextLabels.numberBeforeStart = 0;
  await addChairs(2);
  // Back outside the lot, a start number that still applied would give 1 again instead of 3.
  Object.assign(nextLabels, { lotColour: '', lotNumber: '' });
  await addChairs();
  expect((await readNewLines()).map(({ rcno }) => rcno)).toEqual(['1', '2', '3']);
});

test('a copy has the packing, packer and value of the item, but not its keys on the server or its check results', async () => {
  const uniqueValues = { riid: '71', rcid: '72', rcunique: 'one', rchasimage: 'Yes', rcmarkoff1: 'Y', rcbarcode: '5' };
  const copiedValues = { rcactuals: 'E', rcdesc: 'Desk', rcpacktypelist: 'WRAP,2', rcinstotal: '300', rcroom: '' };
  const copiedDetails = { rcpacker: '', rcpackshortcut: 'CP', rccondition: 'Dented', rcspecial: 'FRAG' };
  // A copy must not pick up these last used values. Its empty packer stays empty rather than
  // becoming "Kim".
  bb.set('lastPacker', 'Kim');
  bb.set('lastPackMethod', 'PBO');
  const [id] = await storeLines({ ...uniqueValues, ...copiedValues, ...copiedDetails });
  await addCopies(id, (stored) => ({ copies: [stored] }));
  const [copy] = await readNewLines();
  expect(copy).toMatchObject({
    ...copiedValues,
    ...copiedDetails,
    riid: '',
    rcid: '',
    rchasimage: '',
    rcmarkoff1: '',
    rcbarcode: '',
  });
  expect(copy?.rcunique).not.toBe('one');
});

test('a copy has no location and no damage, but the parts of a split item keep both', async () => {
  const checkValues = { rclocation: 'A-01', rclocdate: '01/02/26', rccurrentcondition: 'Chipped' };
  const [id] = await storeLines({ ...checkValues, rcmissing: 'Y' });
  await addCopies(id, (stored) => ({ copies: [stored] }));
  expect(await readNewLines()).toMatchObject([
    { rclocation: '', rclocdate: '', rccurrentcondition: '', rcmissing: '' },
  ]);
  // Returning a `change` marks the copies as parts, which keep the location and the current
  // condition. `rcmissing` is the result of a check, so not even a part gets it. The earlier copy
  // is also among the new lines, so the part is the last one.
  await addCopies(id, (stored) => ({ copies: [stored], change: { rcdesc: 'Part' } }));
  expect((await readNewLines()).at(-1)).toMatchObject({ ...checkValues, rcmissing: '' });
});

test('no parts are added if the item is deleted while it is being split', async () => {
  const [id] = await storeLines({ rccubetot: '2' });
  const half = { rccubetot: '1' };
  const split = addCopies(id, (stored) => {
    // The plan is made between reading and storing the item, so the deletion falls into that gap.
    // The change and the new half are stored together, so a failure must leave neither.
    void remcost.del(id);
    return { copies: [{ ...stored, ...half }], change: half };
  });
  await expect(split).rejects.toThrow('no longer on this device');
  expect(await remcost.getByRp('1234')).toEqual([]);
});

test('Undo deletes the lines that the user has added, but not those that a synchronisation has brought', async () => {
  await storeLines({ rcdesc: 'Before' });
  await addChairs(2);
  await storeLines({ rcdesc: 'Received' });
  // Both chairs were added in one call, so a single Undo removes them together. The other two find
  // nothing to undo and must leave the received line alone.
  await Promise.all([undoAdd(), undoAdd(), undoAdd()]);
  expect((await remcost.getByRp('1234')).map(({ rcdesc }) => rcdesc)).toEqual(['Before', 'Received']);
  expect(await removal.getByRp('1234')).toMatchObject([{ rixpackages: '2' }]);
});

test('the defaults for new items stay in the next job and override the last used values, until the user signs out', () => {
  Object.assign(nextLabels, { lotColour: 'RED', barcode: '500' });
  bb.set('lastPacker', 'Kim');
  bb.set('lastPackMethod', 'PBO');
  setRemoval({ ...current.removal, tableID: 2 });
  expect(getNewItemDefaults()).toMatchObject({ condition: '', packMethod: 'PBO', packer: 'Kim' });
  for (const key of ['defaultCondition', 'defaultPackMethod', 'defaultPacker'] as const) bb.set(key, 'X');
  setRemoval({ ...current.removal, tableID: 3 });
  expect(getNewItemDefaults()).toMatchObject({ condition: 'X', packMethod: 'X', packer: 'X' });
  // This must also empty the last used values, or "Kim" would come back as soon as the default is
  // gone.
  setCurrentDefaults();
  expect(getNewItemDefaults()).toMatchObject({ condition: '', packMethod: '', packer: '' });
});
