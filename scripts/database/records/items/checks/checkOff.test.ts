import { beforeEach, expect, test, vi } from 'vitest';
import type { Remcost } from '#database/rows';
import { events } from '#session/events';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice } from '../remcost.fixture';

const piece = { rctype: 'Furniture', rcactuals: 'A', rclocation: 'Van', rcunique: 'u-1' };
let id = 0;

beforeEach(async () => {
  await prepareTestDevice();
  [id = 0] = await remcost.save({ rpidnumber: '1234', ...piece });
});

const stored = async () => (await remcost.getByTid(id))[0]!;
const check = { num: 2, typeAll: 'Load,Unload' };

test('a tap checks a line off, the next one takes it back to where it was, with or without its number', async () => {
  configureOffice({}, { MonthFirst: 'y' });
  await remcost.checked({ id, checked: 'N', location: 'Bay 4' }, check);
  expect(await stored()).toMatchObject({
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
  expect(await stored()).toMatchObject({ rcmarkoff2: 'N', rcmarkby2: 'JO', rclocation: 'Van', rpidnumber: '1234' });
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
])('a line with %j is marked %s', async (flags, rcmarkoff1, columns, rcmarkcomment1) => {
  await remcost.checked({ id, checked: 'N', ...flags }, { typeAll: 'Load,Unload' });
  expect(await stored()).toMatchObject({ rcmarkoff1, rcmarkcomment1, ...columns, rclocation: 'Van' });
});

test('a note on damage outlives the ticks that follow it, the app’s own notes make way for newer ones', async () => {
  const comment = async () => (await stored()).rcmarkcomment2;
  await remcost.save({ tableID: id, rcmarkcomment2: 'Scratched\nat the left' });
  await remcost.checked({ id, checked: 'N' }, check);
  await remcost.checked({ id, checked: 'N', missing: 'Y' }, check);
  expect(await comment()).toBe('Scratched\nat the left\nItem missing on Check Type: Unload');
  await remcost.checked({ id, checked: 'N', missing: 'N' }, check, false, { dataItem: await stored() });
  expect(await comment()).toBe('Scratched\nat the left\nItem found on Check Type: Unload');
  const dataItem = { ...(await stored()), rcmarkcomment2: '' };
  await remcost.save({ tableID: id, rcmarkcomment2: 'Torn, as the screen is yet to hear' });
  await remcost.checked({ id, checked: 'Y' }, check, false, { dataItem });
  expect(await comment()).toBe('Torn, as the screen is yet to hear');
});

test('a piece that was brought elsewhere since its check stays there, and so does one of a colleague’s check', async () => {
  await remcost.checked({ id, checked: 'N', location: 'Bay 4' }, check);
  await remcost.save({ tableID: id, rclocation: 'Bay 9' });
  await remcost.checked({ id, checked: 'Y' }, check);
  expect((await stored()).rclocation).toBe('Bay 9');
  await remcost.save({ tableID: id, rcmarkoff2: 'Y', rcmarklocation2: 'Bay 9' });
  await remcost.checked({ id, checked: 'Y' }, check);
  expect((await stored()).rclocation).toBe('Bay 9');
});

test('a line taken back in the last check is where the check before has put it', async () => {
  const dataItem: Partial<Remcost> = { rcmarkoff1: 'Y', rcmarklocation1: 'Dock', rcmarkoff2: 'Y' };
  const written = await remcost.checked({ id, checked: 'Y' }, check, false, { dataItem });
  expect([written.rclocation, dataItem.rclocation, (await stored()).rclocation]).toEqual(['Dock', 'Dock', 'Dock']);
  expect(dataItem.rcmarkoff2).toBe('N');
});

test('where each visit keeps its own state, a line gets its flags only', async () => {
  configureOffice({ SingleCheckOffByDiary: 'Yes' });
  const told = vi.fn();
  const stop = events.on('itemCheckedAtEntry', told);
  const request = { id, checked: 'N', missing: 'Y' };
  await remcost.checked(request, check);
  stop();
  expect(told).toHaveBeenCalledWith(request);
  expect(await stored()).toMatchObject({ rcmissing: 'Y', rcmarkoff2: '', rcmarktypeall: '', rclocation: 'Van' });
});

test('a mark that could not be saved in the background is taken back, and the crew hears of it', async () => {
  await remcost.del(id);
  const dataItem: Partial<Remcost> = { rcmarkoff2: '' };
  await remcost.checked({ id, checked: 'N' }, check, true, { dataItem });
  expect(dataItem.rcmarkoff2).toBe('Y');
  const notice = await new Promise((heard) => events.on('notice', heard));
  expect(notice).toMatchObject({ title: 'Not Saved' });
  expect(dataItem.rcmarkoff2).toBe('');
});

test('the names of the checks stand on every line that is checked off, who and where on those of the diary entry', async () => {
  const line = (rctype: string, more: object) => ({ rpidnumber: '1234', rctype, rcdiary: '5,6', ...more });
  await remcost.save([
    line('Furniture', { rcactuals: 'E' }),
    line('Object', { rcactuals: 'E' }),
    line('Packing', { rcinvent: 'Y' }),
    line('Packing', { rcinvent: 'N' }),
    line('Vehicle', { rcactuals: 'A' }),
  ]);
  const marked = async () =>
    (await remcost.get({}, { order: 'tableID' })).map((row) => row.rcmarktypeall + row.rcmarklocation2 + row.rcmarkby2);
  expect(await remcost.getCheckTypes('1234')).toBe('');
  expect(await remcost.setCheckTypes('A', '')).toEqual([]);
  await remcost.setCheckTypes('A,B', '1234', 2, 'Dock', '6', 'JO');
  expect(await marked()).toEqual(['A,B', '', 'A,BDockJO', 'A,BDockJO', '', '']);
  expect(await remcost.setCheckTypes('A,B', '1234')).toEqual([]);
  expect(await remcost.getCheckTypes('1234')).toBe('A,B');
});

test('a location that is given late is where the check has found its lines, but not those that a later one has found', async () => {
  const line = { rpidnumber: '77', rctype: 'Object', rcmarkoff1: 'Y' };
  await remcost.save([line, { ...line, rcmarkoff1: 'M' }, { ...line, rcmarkoff2: 'Y', rclocation: 'Van' }]);
  await remcost.setCheckTypes('A,B', '77', 1, 'Dock');
  expect((await remcost.get({ rp: '77' })).map(({ rclocation }) => rclocation)).toEqual(['Dock', '', 'Van']);
});

test('a job of nothing but cartons knows its checks too', async () => {
  await remcost.save({ rpidnumber: '77', rctype: 'Packing', rcinvent: 'Y', rcactuals: 'A' });
  await remcost.setCheckTypes('Loading,Delivery', '77');
  expect(await remcost.getCheckTypes('77')).toBe('Loading,Delivery');
});

test('diary entry 12 is not entry 123', async () => {
  const lines = ['123', '7,12'].map((rcdiary) => ({ rpidnumber: '1234', rctype: 'Object', rcdiary }));
  const [, own] = await remcost.save(lines);
  await remcost.setCheckTypes('A', '1234', 1, 'Dock', '12');
  expect((await remcost.get({})).filter((line) => line.rcmarklocation1)).toMatchObject([{ tableID: own }]);
  expect(await remcost.get({ diary: '12' })).toMatchObject([{ tableID: own }]);
});
