import { beforeEach, expect, test, vi } from 'vitest';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { catalogue, type Entry } from '../catalogue/catalogue';
import { changeLines } from '../items/changeLines';
import { itemActions } from '../items/itemActions';
import { addLine, configure, keys, openJob } from '../items/items.fixture';
import { resetPlace } from '../places/choice';
import { lines } from '../state/lines';
import { preserved, screen } from '../state/screen';
import { deeds } from '../state/writer';
import { selectFurniture, selectNewItem } from './catalogueTap';
import { addManualItem } from './manualItem';
import { numbering } from './numbering';
import { undoAdd } from './undo';

const popup = vi.spyOn(message, 'popup');

beforeEach(async () => {
  await openJob();
  resetPlace();
  Object.assign(numbering, { tag: 1, after: undefined });
  deeds.value = [];
  await code.save(['Chair', 'Sofa'].map((cdesc) => ({ ctype: 'Furniture', ccode: cdesc, cdesc, cmeters: '0.20' })));
  await catalogue.setKind('All');
});

const stored = () => remcost.get({ rp: '1234', noSort: true });
const shown = async (show: (line: Remcost) => string) => (await stored()).map(show).join();

async function tap(...names: string[]): Promise<void> {
  const entries = await code.get({ type: 'Furniture' });
  for (const name of names) await selectFurniture(entries.find(({ cdesc }) => cdesc === name) as Entry);
}

test('a word that was searched for adds the good of that name, also one that the list leaves out or no catalogue has', async () => {
  configure({ IndividualEst: 'No' });
  await catalogue.setKind('Packing');
  for (const word of ['chair', 'Harp']) {
    catalogue.entries.search(word);
    await Promise.all([selectNewItem(), selectNewItem()]);
  }
  expect(await shown(({ rcdesc, rcest, rccubetot }) => `${rcdesc} ${rcest} ${rccubetot}`)).toBe(
    'Chair 2 0.40,Harp 2 0',
  );
  await undoAdd();
  expect(await shown(({ rcdesc, rcest }) => `${rcdesc} ${rcest}`)).toBe('Chair 2,Harp 1');
});

test.each([
  [['Chair', 'Chair', 'Chair'], 'Chair 2', 'Add of Chair Undone, 2 left'],
  [['Sofa', 'Chair', 'Chair', 'Sofa'], 'Sofa 1,Chair 2', 'Add of Sofa Undone, 1 left'],
  [['Sofa', 'Sofa', 'Chair'], 'Sofa 2', 'Add of Chair Undone'],
])('after %o, Undo leaves %s', async (names, left, notice) => {
  configure({ IndividualEst: 'No' });
  await tap(...names);
  await undoAdd();
  expect(await shown(({ rcdesc, rcest }) => `${rcdesc} ${rcest}`)).toBe(left);
  expect(popup.mock.lastCall?.[0]).toBe(notice);
});

test('one piece less is exactly what was there before, or one less of what a colleague has made of it since', async () => {
  configure({ IndividualEst: 'No' });
  const id = await addLine({ inid: 'Sofa', rcest: '2', rcpacktypelist: 'CTN,3', rccubetot: '1.00', rcinstotal: '99' });
  const before = await stored();
  await tap('Sofa');
  await undoAdd();
  expect(await stored()).toEqual(before);
  await tap('Sofa');
  await remcost.save({ tableID: id, rcest: '7' });
  await undoAdd();
  expect(await stored()).toMatchObject([{ rcest: '6' }]);
});

test.each([
  ['quantity', 'Change of Sofa Undone: Quantity', () => keys('7')],
  ['volume', 'Change of Sofa Undone: Volume', () => keys('3')],
  ['addVolumeInc', 'Change of Sofa Undone: Volume', () => {}],
  ['void', 'Change of Sofa Undone: Void', () => {}],
  ['delete', 'Delete of Sofa Undone', () => {}],
] as const)('after a %s, Undo brings back what was there before, and nothing else', async (action, notice, enter) => {
  await tap('Sofa', 'Chair');
  const shownAll = () => shown(({ rcdesc, rcest, rccubetot, rcno }) => [rcdesc, rcest, rccubetot, rcno].join(' '));
  const [before, sofa] = [await shownAll(), lines.all().find(({ rcdesc }) => rcdesc === 'Sofa')!.tableID];
  await database.save('File', { rpidnumber: '1234', fitable: 'Remcost', fiitem: String(sofa) });
  vi.mocked(message.confirm).mockImplementation(async (question) => (question.includes('images') ? 2 : 1));
  enter();
  await (action === 'void' || action === 'delete' ? itemActions[action]([sofa]) : itemActions[action](sofa));
  expect(await shownAll()).not.toBe(before);
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe(notice);
  expect((await shownAll()).split(',').sort()).toEqual(before.split(',').sort());
  const [photo] = await file.get({ rp: '1234' });
  expect(lines.get(Number(photo?.fiitem))?.rcdesc).toBe('Sofa');
  await undoAdd();
  await undoAdd();
  expect(await stored()).toEqual([]);
});

test('a piece that was estimated and packed is one for the user, also when both go back to their room', async () => {
  const ids = [await addLine({ rcactuals: 'E', rcroom: 'Hall' }), await addLine({ rcactuals: 'A', rcroom: 'Hall' })];
  await changeLines(ids, () => ({ rcroom: 'Den' }));
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Change of Sofa Undone: Room');
});

const whole = { rcactuals: 'A', rccube: '1.50', rccubetot: '1.50', rckgs: '200', rckgstotal: '200', rcno: '1' };

test('a split piece is whole again, and copies go together', async () => {
  const id = await addLine(whole);
  const before = await stored();
  keys('3');
  await itemActions.split(id);
  keys('2');
  await itemActions.copy(id);
  expect(await stored()).toHaveLength(5);
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Add of 2 × Sofa (1 / 3) Undone');
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Split of Sofa Undone');
  expect(await stored()).toEqual(before);
});

test('what became of a part that a colleague has voided is not taken back: nothing is lost with it', async () => {
  const id = await addLine(whole);
  keys('2');
  await itemActions.split(id);
  await remcost.save({ tableID: id, rcdesc: 'Item Voided', rcvoiddesc: 'Sofa (1 / 2)', rccube: '', rccubetot: '' });
  await undoAdd();
  expect(await shown(({ rcdesc }) => rcdesc)).toBe('Item Voided,Sofa (2 / 2)');
});

test('a piece that a colleague has found meanwhile is not taken back', async () => {
  await tap('Chair');
  const [chair] = await stored();
  await remcost.save({ tableID: chair!.tableID, rcmarkoff2: 'Y' });
  await undoAdd();
  expect(await shown(({ rcdesc }) => rcdesc)).toBe('Chair');
  expect(popup.mock.lastCall?.[0]).toBe('Chair stays: it has been worked with since.');
});

test.each([
  ['the next of the roll', { InventoryUseBarcodes: 'Yes' }, () => Object.assign(preserved, { rcbarcode: '05000' })],
  ['the next tag', { InventoryUseLotTag: 'Yes' }, () => Object.assign(preserved, { rclot: 'RED', rctag: '9' })],
  ['the start number', {}, () => Object.assign(numbering, { after: 99 })],
])('the label goes back: %s', async (_, settings, start) => {
  configure(settings);
  screen.mode = 'A';
  start();
  const labels = () => shown(({ rclot, rcno, rcbarcode }) => [rclot, rcno, rcbarcode].join(' '));
  await tap('Chair', 'Sofa');
  const expected = await labels();
  await undoAdd();
  await undoAdd();
  await tap('Sofa', 'Chair');
  expect(await labels()).toBe(expected);
});

test('a scanned number is taken back, and the roll goes on', async () => {
  configure({ InventoryUseBarcodes: 'Yes' });
  screen.mode = 'A';
  preserved.rcbarcode = '500';
  await addManualItem('Scanned Item: 7', { barcode: '', startManual: 'Y', startNo: '6' });
  expect([await shown(({ rcno }) => rcno), preserved.rcbarcode]).toEqual(['7', '']);
  await undoAdd();
  expect([await stored(), preserved.rcbarcode]).toEqual([[], '500']);
});

test('the photos of a piece that is taken back are asked about, like those of a deleted one', async () => {
  await tap('Sofa', 'Chair');
  const photos = lines
    .all()
    .map(({ tableID }) => ({ rpidnumber: '1234', fitable: 'Remcost', fiitem: String(tableID) }));
  await database.save('File', photos);
  await undoAdd();
  expect((await file.get({ rp: '1234' })).map(({ fiitem }) => fiitem)).toEqual([photos[0]?.fiitem]);
});
