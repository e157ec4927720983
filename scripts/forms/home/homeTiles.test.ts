/*
 * Checks which diary entries count as the user's own, how many rows a home tile shows, and which
 * tip each visit gets. Most tests save rows first and then load a tile or the tip, so they cover
 * the path from the setting to the visible rows. The tiles, the tip's state and the current user
 * are shared between tests, so the hooks reset the user, the diary table and the clock.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { DiaryEntry } from '#database/rows';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { blankRow, type ReferenceRow } from '#session/rows';
import { isOwnDiaryEntry } from './homeRows';
import { HomeTile, homeTiles } from './homeTiles';
import { homeTip } from './homeTip';

const setSetting = (ccode: string, ckeyaction: string) =>
  fillCodes([blankRow<ReferenceRow>({ tableID: 1, ctype: 'Setting', ccode, ckeyaction, cvalue: '' })]);

beforeAll(() => database.open());
beforeEach(async () => {
  current.user = blankRow<ReferenceRow>({ ccode: 'Js', cdiaryname: 'Jo' } as Partial<ReferenceRow>);
  await database.qp({ query: 'DELETE FROM Diary' });
});
afterEach(() => void vi.useRealTimers());

// Names and codes match as whole list entries in any case, so "JS" finds "Js", but "JSM" and
// "John" don't. The code in the crew only counts in the diaries O and W, which is why the second
// case is false.
test.each<[string, Partial<DiaryEntry>, boolean]>([
  ['an appointment that is assigned to them', { ddisappt: 'y', ddassigned: 'KB,JS' }, true],
  ['an appointment that is assigned to others', { ddisappt: 'Y', ddassigned: 'KB', ddlabact: 'Js' }, false],
  ['an entry of the diary for appointments', { dddiary: 'oa', ddassigned: 'js' }, true],
  ['crew work that lists them', { dddiary: 'O', ddlabact: 'KB,Js' }, true],
  ['crew work that lists them in capitals', { dddiary: 'O', ddlabact: 'KB,JS' }, true],
  ['warehouse work that lists them', { dddiary: 'w', ddlabact: 'Js' }, true],
  ['crew work that is only assigned to them', { dddiary: 'O', ddassigned: 'JS' }, false],
  ['any entry that lists their name in the diary', { ddlabact: 'Jo' }, true],
  ['work of people whose names begin like theirs', { dddiary: 'OA', ddassigned: 'JSM', ddlabact: 'JSM,John' }, false],
  ['a task without a diary and a crew', { ddistask: 'Y', ddassigned: 'JS' }, false],
])('finds out whether a diary entry belongs to the user: %s', (_case, entry, isOwn) => {
  expect(isOwnDiaryEntry(blankRow<DiaryEntry>(entry))).toBe(isOwn);
});

const today = { dddateiso: dates.toIso(), dddiary: 'O', ddlabact: 'Js' };

test.each([
  ['2', 2, 'Showing 2 of 7 records'],
  ['', 4, 'Showing 4 of 7 records'],
  ['2.9', 2, 'Showing 2 of 7 records'],
  ['10', 7, ''],
  ['many', 0, 'Showing 0 of 7 records'],
  ['None', 0, ''],
])('the office decides how many appointments of the day are shown: "%s"', async (limit, rowCount, countText) => {
  const times = ['16:00', '08:00', '13:30', '', '09:00', '11:00', '10:00'];
  // Neither a colleague's entry nor one of another day may count, so the total stays 7.
  await diary.save([
    ...times.map((ddtime) => ({ ...today, ddtime })),
    { ...today, ddlabact: 'KB' },
    { ...today, dddateiso: '2020-01-01' },
  ]);
  setSetting('HomeTasks', limit);
  const { rows, state } = homeTiles.tasks;
  await homeTiles.tasks.load();
  // The entry without a time sorts first, so the limit 2 leaves '' and 08:00.
  expect(rows.visibleRows.map((row) => row.diary.ddtime)).toEqual(times.sort().slice(0, rowCount));
  // `isEmpty` depends on the rows that were read, not on those shown, so it stays false even when
  // "many" gives the limit 0. "None" returns before reading, so it has no count.
  expect([state.count, state.isEmpty, state.isShown]).toEqual([countText, false, true]);
});

test("the user's task is shown even if others have many newer ones", async () => {
  setSetting('HomeTasklist', '3');
  const task = { ...today, ddistask: 'Y' };
  // The user's task has the lowest ID. Taking the newest five before filtering by owner would
  // leave only tasks of KB.
  await diary.save([{ ...task, dddesc: 'Mine' }, ...Array(6).fill({ ...task, ddlabact: 'KB' })]);
  await homeTiles.tasklist.load();
  expect(homeTiles.tasklist.rows.visibleRows.map((row) => row.diary.dddesc)).toEqual(['Mine']);
});

test('rows that arrive late never replace newer ones, nor appear for the next user', async () => {
  const resolveFunctions: ((rows: object[]) => void)[] = [];
  const readRows = () => new Promise<object[]>((resolve) => void resolveFunctions.push(resolve));
  const tile = new HomeTile('News', { heading: '', icon: 'info', colour: 0, listId: '', emptyText: '', readRows });
  const loads = [tile.load(), tile.load()];
  resolveFunctions[1]?.([{ name: 'new' }]);
  resolveFunctions[0]?.([]);
  await Promise.all(loads);
  expect(tile.rows.visibleRows).toMatchObject([{ name: 'new' }]);
  const lateLoad = tile.load();
  // `reset` counts as a newer call, which makes the pending third load outdated.
  tile.reset();
  resolveFunctions[2]?.([{ name: 'of the user before' }]);
  await lateLoad;
  expect(tile.rows.visibleRows).toEqual([]);
});

test('each day has the next tip, and a refresh of the page keeps it', async () => {
  const openPage = async (day: number) => {
    vi.useFakeTimers({ now: new Date(2026, 2, day, 8), toFake: ['Date'] });
    homeTip.loadPreviousTip();
    const tips = [await homeTip.get(), await homeTip.get()].map(([tip]) => tip?.cdesc);
    return tips.join();
  };
  expect(await homeTip.get()).toEqual([]);
  await code.save(['T0', 'T1', 'T2'].map((cdesc) => ({ ctype: 'Help', ckeyaction: 'HowTo', cdesc })));
  // A sync loads the tip before the page was opened. This must not count as a visit.
  await homeTip.get();
  const tipsOfVisits: string[] = [];
  // Day 1 stores T0, and its second visit shows T1 without storing it. So day 2 also starts from
  // T0 and shows T1, day 3 shows T2, and day 4 wraps round to T0.
  for (const day of [1, 1, 2, 3, 4]) tipsOfVisits.push(await openPage(day));
  expect(tipsOfVisits).toEqual(['T0,T0', 'T1,T1', 'T1,T1', 'T2,T2', 'T0,T0']);
  // This deletes T0, whose ID day 4 has stored. An ID that isn't found gives the index -1, so the
  // next visit starts with the first remaining tip.
  await code.del((await homeTip.get())[0]!.tableID);
  expect(await openPage(5)).toBe('T1,T1');
});
