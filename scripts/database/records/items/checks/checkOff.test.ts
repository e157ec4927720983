import { beforeEach, expect, test, vi } from 'vitest';
import type { JobLine } from '#database/rows';
import { events } from '#session/events';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice } from '../remcost.fixture';

const item = { rctype: 'Furniture', rcactuals: 'A', rclocation: 'Van', rcunique: 'u-1' };
let id = 0;

beforeEach(async () => {
  await prepareTestDevice();
  [id = 0] = await remcost.save({ rpidnumber: '1234', ...item });
});

const readItem = async () => (await remcost.getByTid(id))[0]!;
const check = { num: 2, typeAll: 'Load,Unload' };

test('a tap ticks an item, and the next tap takes it back and returns the item to its old location', async () => {
  configureOffice({}, { MonthFirst: 'y' });
  await remcost.checked({ id, checked: 'N', location: 'Bay 4' }, check);
  expect(await readItem()).toMatchObject({
    rcmarkoff2: 'Y',
    rcmarkby2: 'KIM',
    rcmarkdate2: '03/07/24',
    rcmarkdate2iso: '2024-03-07',
    rcmarktime2: '14:05:00',
    rcmarklocation2: 'Bay 4',
    rclocation: 'Bay 4',
    rcmarktypeall: 'Load,Unload',
    rcmarkoff1: '',
    rcmissing: '',
  });
  await remcost.save({ tableID: id, riid: '50094' }, { bypass: true });
  await remcost.checked({ id, checked: 'Y' }, { ...check, by: 'JO' });
  expect(await readItem()).toMatchObject({ rcmarkoff2: 'N', rcmarkby2: 'JO', rclocation: 'Van', rpidnumber: '1234' });
});

test.each([
  [{ missing: 'Y' }, 'M', { rcmissing: 'Y' }, 'Item missing on Check Type: Load'],
  [{ missing: 'N' }, 'Y', { rcmissing: 'N' }, 'Item found on Check Type: Load'],
  [
    { notdelivered: 'Y', notcollected: 'Y' },
    'D',
    { rcnotdelivered: 'Y', rcnotcollected: 'Y' },
    'Item not delivered on Check Type: Load\nItem not collected on Check Type: Load',
  ],
])('an item with %j gets the result %s', async (flags, rcmarkoff1, columns, rcmarkcomment1) => {
  await remcost.checked({ id, checked: 'N', ...flags }, { typeAll: 'Load,Unload' });
  expect(await readItem()).toMatchObject({ rcmarkoff1, rcmarkcomment1, ...columns, rclocation: 'Van' });
});

test('what the crew has written about an item stays, while a newer note of the app replaces an older one', async () => {
  const readComment = async () => (await readItem()).rcmarkcomment2;
  await remcost.save({ tableID: id, rcmarkcomment2: 'Scratched\nat the left' });
  await remcost.checked({ id, checked: 'N' }, check);
  await remcost.checked({ id, checked: 'N', missing: 'Y' }, check);
  expect(await readComment()).toBe('Scratched\nat the left\nItem missing on Check Type: Unload');
  await remcost.checked({ id, checked: 'N', missing: 'N' }, check, false, { dataItem: await readItem() });
  expect(await readComment()).toBe('Scratched\nat the left\nItem found on Check Type: Unload');
  const dataItem = { ...(await readItem()), rcmarkcomment2: '' };
  await remcost.save({ tableID: id, rcmarkcomment2: 'Torn, as the screen is yet to hear' });
  await remcost.checked({ id, checked: 'Y' }, check, false, { dataItem });
  expect(await readComment()).toBe('Torn, as the screen is yet to hear');
});

test('an item stays when its tick is taken back, if it was moved since or a colleague has ticked it', async () => {
  await remcost.checked({ id, checked: 'N', location: 'Bay 4' }, check);
  await remcost.save({ tableID: id, rclocation: 'Bay 9' });
  await remcost.checked({ id, checked: 'Y' }, check);
  expect((await readItem()).rclocation).toBe('Bay 9');
  await remcost.save({ tableID: id, rcmarkoff2: 'Y', rcmarklocation2: 'Bay 9' });
  await remcost.checked({ id, checked: 'Y' }, check);
  expect((await readItem()).rclocation).toBe('Bay 9');
});

test('when the last tick is taken back, the item returns to the location of the check before', async () => {
  const dataItem: Partial<JobLine> = { rcmarkoff1: 'Y', rcmarklocation1: 'Dock', rcmarkoff2: 'Y' };
  const savedRow = await remcost.checked({ id, checked: 'Y' }, check, false, { dataItem });
  expect([savedRow.rclocation, dataItem.rclocation, (await readItem()).rclocation]).toEqual(['Dock', 'Dock', 'Dock']);
  expect(dataItem.rcmarkoff2).toBe('N');
});

test('if each diary entry has its own check, only the problem is stored in the item', async () => {
  configureOffice({ SingleCheckOffByDiary: 'Yes' });
  const onChecked = vi.fn();
  const stopListening = events.on('itemCheckedAtEntry', onChecked);
  const request = { id, checked: 'N', missing: 'Y' };
  await remcost.checked(request, check);
  stopListening();
  expect(onChecked).toHaveBeenCalledWith(request);
  expect(await readItem()).toMatchObject({ rcmissing: 'Y', rcmarkoff2: '', rcmarktypeall: '', rclocation: 'Van' });
});

test('a tick that can’t be saved in the background disappears from the screen, and the crew is told', async () => {
  await remcost.del(id);
  const dataItem: Partial<JobLine> = { rcmarkoff2: '' };
  await remcost.checked({ id, checked: 'N' }, check, true, { dataItem });
  expect(dataItem.rcmarkoff2).toBe('Y');
  const notice = await new Promise((resolve) => events.on('notice', resolve));
  expect(notice).toMatchObject({ title: 'Not Saved' });
  expect(dataItem.rcmarkoff2).toBe('');
});

test('all lines get the names of the checks, but only those of the diary entry get person and location', async () => {
  const line = (rctype: string, more: object) => ({ rpidnumber: '1234', rctype, rcdiary: '5,6', ...more });
  await remcost.save([
    line('Furniture', { rcactuals: 'E' }),
    line('Object', { rcactuals: 'E' }),
    line('Packing', { rcinvent: 'Y' }),
    line('Packing', { rcinvent: 'N' }),
    line('Vehicle', { rcactuals: 'A' }),
  ]);
  const readCheckValues = async () =>
    (await remcost.get({}, { order: 'tableID' })).map((row) => row.rcmarktypeall + row.rcmarklocation2 + row.rcmarkby2);
  expect(await remcost.getCheckTypes('1234')).toBe('');
  expect(await remcost.setCheckTypes('A', '')).toEqual([]);
  await remcost.setCheckTypes('A,B', '1234', 2, 'Dock', '6', 'JO');
  expect(await readCheckValues()).toEqual(['A,B', '', 'A,BDockJO', 'A,BDockJO', '', '']);
  expect(await remcost.setCheckTypes('A,B', '1234')).toEqual([]);
  expect(await remcost.getCheckTypes('1234')).toBe('A,B');
});

test('a location that is entered late also applies to the items that the check has already found', async () => {
  const line = { rpidnumber: '77', rctype: 'Object', rcmarkoff1: 'Y' };
  await remcost.save([line, { ...line, rcmarkoff1: 'M' }, { ...line, rcmarkoff2: 'Y', rclocation: 'Van' }]);
  await remcost.setCheckTypes('A,B', '77', 1, 'Dock');
  expect((await remcost.get({ rp: '77' })).map(({ rclocation }) => rclocation)).toEqual(['Dock', '', 'Van']);
});

test('the checks of a job with nothing but cartons are saved, too', async () => {
  await remcost.save({ rpidnumber: '77', rctype: 'Packing', rcinvent: 'Y', rcactuals: 'A' });
  await remcost.setCheckTypes('Loading,Delivery', '77');
  expect(await remcost.getCheckTypes('77')).toBe('Loading,Delivery');
});

test('diary entry 12 is not confused with entry 123', async () => {
  const lines = ['123', '7,12'].map((rcdiary) => ({ rpidnumber: '1234', rctype: 'Object', rcdiary }));
  const [, own] = await remcost.save(lines);
  await remcost.setCheckTypes('A', '1234', 1, 'Dock', '12');
  expect((await remcost.get({})).filter((line) => line.rcmarklocation1)).toMatchObject([{ tableID: own }]);
  expect(await remcost.get({ diary: '12' })).toMatchObject([{ tableID: own }]);
});
