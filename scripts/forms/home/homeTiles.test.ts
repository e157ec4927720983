import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { Diary } from '#database/rows';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { blankRow, type CodeRow } from '#session/rows';
import { isOwnEntry } from './homeRows';
import { HomeTile, homeTiles } from './homeTiles';
import { homeTip } from './homeTip';

const setting = (ccode: string, ckeyaction: string) =>
  fillCodes([blankRow<CodeRow>({ tableID: 1, ctype: 'Setting', ccode, ckeyaction, cvalue: '' })]);

beforeAll(() => database.open());
beforeEach(async () => {
  current.user = blankRow<CodeRow>({ ccode: 'Js', cdiaryname: 'Jo' } as Partial<CodeRow>);
  await database.qp({ query: 'DELETE FROM Diary' });
});
afterEach(() => void vi.useRealTimers());

test.each<[string, Partial<Diary>, boolean]>([
  ['an appointment of his', { ddisappt: 'y', ddassigned: 'KB,JS' }, true],
  ['an appointment of others', { ddisappt: 'Y', ddassigned: 'KB', ddlabact: 'Js' }, false],
  ['an entry of the appointment diary', { dddiary: 'oa', ddassigned: 'js' }, true],
  ['crew work that names him', { dddiary: 'O', ddlabact: 'KB,Js' }, true],
  ['crew work that names him in capitals', { dddiary: 'O', ddlabact: 'KB,JS' }, true],
  ['warehouse work that names him', { dddiary: 'w', ddlabact: 'Js' }, true],
  ['crew work that is only assigned', { dddiary: 'O', ddassigned: 'JS' }, false],
  ['anything under his diary name', { ddlabact: 'Jo' }, true],
  ['work of people whose names begin like his', { dddiary: 'OA', ddassigned: 'JSM', ddlabact: 'JSM,John' }, false],
  ['a task that nobody names', { ddistask: 'Y', ddassigned: 'JS' }, false],
])("tells the user's own entries: %s", (_case, entry, own) => {
  expect(isOwnEntry(blankRow<Diary>(entry))).toBe(own);
});

const today = { dddateiso: dates.toIso(), dddiary: 'O', ddlabact: 'Js' };

test.each([
  ['2', 2, 'Showing 2 of 7 records'],
  ['', 4, 'Showing 4 of 7 records'],
  ['2.9', 2, 'Showing 2 of 7 records'],
  ['10', 7, ''],
  ['many', 0, 'Showing 0 of 7 records'],
  ['None', 0, ''],
])('shows as much of the day as the office wants: "%s"', async (limit, shown, count) => {
  const times = ['16:00', '08:00', '13:30', '', '09:00', '11:00', '10:00'];
  await diary.save([
    ...times.map((ddtime) => ({ ...today, ddtime })),
    { ...today, ddlabact: 'KB' },
    { ...today, dddateiso: '2020-01-01' },
  ]);
  setting('HomeTasks', limit);
  const { rows, state } = homeTiles.tasks;
  await homeTiles.tasks.fill();
  expect(rows.visibleRows.map((row) => row.diary.ddtime)).toEqual(times.sort().slice(0, shown));
  expect([state.count, state.isEmpty, state.isShown]).toEqual([count, false, true]);
});

test('newer tasks of others do not push out his own', async () => {
  setting('HomeTasklist', '3');
  const task = { ...today, ddistask: 'Y' };
  await diary.save([{ ...task, dddesc: 'Mine' }, ...Array(6).fill({ ...task, ddlabact: 'KB' })]);
  await homeTiles.tasklist.fill();
  expect(homeTiles.tasklist.rows.visibleRows.map((row) => row.diary.dddesc)).toEqual(['Mine']);
});

test('a late answer never covers a newer one', async () => {
  const answers: ((rows: object[]) => void)[] = [];
  const read = () => new Promise<object[]>((resolve) => void answers.push(resolve));
  const tile = new HomeTile('News', { heading: '', icon: 'info', colour: 0, list: '', empty: '', read });
  const fills = [tile.fill(), tile.fill()];
  answers[1]?.([{ name: 'new' }]);
  answers[0]?.([]);
  await Promise.all(fills);
  expect(tile.rows.visibleRows).toMatchObject([{ name: 'new' }]);
  const late = tile.fill();
  tile.reset();
  answers[2]?.([{ name: 'of the user before' }]);
  await late;
  expect(tile.rows.visibleRows).toEqual([]);
});

test('each day has the tip after the last one, and a refresh keeps it', async () => {
  const visit = async (day: number) => {
    vi.useFakeTimers({ now: new Date(2026, 2, day, 8), toFake: ['Date'] });
    homeTip.startVisit();
    const shown = [await homeTip.get(), await homeTip.get()].map(([tip]) => tip?.cdesc);
    return shown.join();
  };
  expect(await homeTip.get()).toEqual([]);
  await code.save(['T0', 'T1', 'T2'].map((cdesc) => ({ ctype: 'Help', ckeyaction: 'HowTo', cdesc })));
  // A sync reads it too, before anybody has seen the page.
  await homeTip.get();
  const visits: string[] = [];
  for (const day of [1, 1, 2, 3, 4]) visits.push(await visit(day));
  expect(visits).toEqual(['T0,T0', 'T1,T1', 'T1,T1', 'T2,T2', 'T0,T0']);
  await code.del((await homeTip.get())[0]!.tableID);
  expect(await visit(5)).toBe('T1,T1');
});
