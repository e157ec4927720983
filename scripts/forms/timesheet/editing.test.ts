import { beforeEach, expect, test, vi } from 'vitest';
import { mail } from '#core/mail/mail';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { Diary, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { blankRow, type CodeRow } from '#session/rows';
import { nameTexts } from '#templates/timesheet/timesheetListTemplate';
import { copySelect, editTimes } from './editing';
import { readTimesheetLines } from './lines';
import { resourcesForm } from './resources/resourcesForm';
import { entryTimeColumns, lineTimeColumns } from './timeFields';
import { loadTimesheet, timesheetRows } from './timesheetList';

const agrees = vi.spyOn(message, 'askYesNo');
const choose = vi.spyOn(actionSheet, 'choose');
const open = vi.spyOn(dynamicModal, 'open');

const cells = (columns: Record<string, string>, text: string) =>
  Object.fromEntries(text.split('|').map((value, place) => [Object.values(columns)[place], value]));
const times = (columns: Record<string, string>, row: object) =>
  Object.values(columns)
    .map((column) => (row as Record<string, string>)[column])
    .join('|');

/** Books people with these times on an action with those. */
async function book(action: string, people: Record<string, string>, ddid = '7', day = dates.toIso()): Promise<void> {
  const entry = { ddid, dddateiso: day, ddtype: 'O', ddlabact: Object.keys(people).join(',') };
  await diary.save({ ...entry, ...cells(entryTimeColumns, action) });
  const line = (name: string): Partial<Remcost> => ({
    rctype: 'Labour',
    rcno: name,
    inid: name,
    ddid,
    rcdateiso: day,
  });
  await remcost.save(Object.entries(people).map(([name, own]) => ({ ...line(name), ...cells(lineTimeColumns, own) })));
  await loadTimesheet();
}

const booked = async (ddid = '7') =>
  Object.fromEntries((await remcost.get({ ddid })).map((line) => [line.rcno, times(lineTimeColumns, line)]));

const rowOf = (name: string, ddid = '') =>
  timesheetRows.rows.find(({ remcost: line }) => line?.rcno === name && line.ddid.includes(ddid));
const actionRow = async () =>
  ({ diary: (await diary.get({ mid: '7' }))[0] as Diary, removal: {}, jobsort: '', date: '', diarysort: '' }) as const;

/** A colleague's entry comes in. */
const arrives = async (name: string, own: string) => {
  const [line] = (await remcost.get({ ddid: '7' })).filter(({ rcno }) => rcno === name);
  await remcost.save({ tableID: line?.tableID, ...cells(lineTimeColumns, own) });
};

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

const crew = { A: '|||', B: '12:00|||', C: '08:00|0|12:15|4.25', D: '18:00|||' };

test.each([
  ['08:00|0.5|16:30|8', false, { A: '08:00|0.5|16:30|8', B: '12:00|0.5|16:30|4', C: crew.C, D: '18:00|0.5|16:30|' }],
  [
    '08:00|0.5|16:30|8',
    true,
    { A: '08:00|0.5|16:30|8', B: '08:00|0.5|16:30|8', C: '08:00|0.5|16:30|8', D: '08:00|0.5|16:30|8' },
  ],
  ['07:30|||', true, { A: '07:30|||', B: '07:30|||', C: '07:30|0|12:15|4.75', D: '07:30|||' }],
])('an action with %s, its crew overwritten: %s', async (action, isOverwritten, expected) => {
  await book(action, crew);
  agrees.mockResolvedValue(isOverwritten);
  const [entry] = await diary.get({ mid: '7' });
  open.mockResolvedValue({ status: 'saved', row: {}, changedColumns: [] });
  await editTimes({ diary: entry as Diary, removal: {}, jobsort: '', date: '', diarysort: '' });
  expect(await booked()).toEqual(expected);
  if (action.includes('16:30'))
    expect(agrees.mock.lastCall?.[0].split('\n').slice(2)).toEqual([
      'B: 12:00–16:30 (4.00) → 08:00–16:30 (8.00)',
      'C: 08:00–12:15 (4.15) → 08:00–16:30 (8.00)',
      'D: 18:00–16:30 → 08:00–16:30 (8.00)',
    ]);
});

test('whose line is deleted is still on the visit', async () => {
  await code.save(Object.keys(crew).map((name) => ({ ctype: 'Labour', ccode: name, cshort: name })));
  await book('08:00|||', crew);
  open.mockImplementation(async ({ item }) => {
    await remcost.del((item as Remcost).tableID);
    return { status: 'deleted', row: item, changedColumns: [] };
  });
  await editTimes(rowOf('B'));
  expect((await diary.get({ mid: '7' })).map(({ ddlabact }) => ddlabact)).toEqual(['A,B,C,D']);
  expect(rowOf('B')).toBeUndefined();
});

test.each<[string, string, Record<string, string>]>([
  ['B', 'a start alone', { A: '12:00|||', C: '12:00|0|12:15|0.25', D: '12:00|||' }],
  ['C', 'a whole day', { A: crew.C, B: crew.C, D: crew.C }],
])('of %s, %s is copied, and nobody loses his finish', async (name, _, expected) => {
  await book('08:00|||', crew);
  agrees.mockResolvedValue(true);
  choose.mockResolvedValue('Copy to All Records');
  await copySelect(timesheetRows.rows.find((row) => row.remcost?.rcno === name));
  expect(await booked()).toMatchObject(expected);
});

test('who has times of his own keeps them when others are copied, unless the user says so', async () => {
  const others = { A: '|||', Late: '22:00|||', B: '08:00|0|12:30|4.5', C: '22:00|0|02:00|4' };
  await book('22:00|||', others);
  choose.mockResolvedValue('Copy to All Records');
  agrees.mockResolvedValue(false);
  await copySelect(timesheetRows.rows.find((row) => row.remcost?.rcno === 'C'));
  expect(agrees.mock.lastCall?.[0].split('\n').slice(2)).toEqual(['B: 08:00–12:30 (4.30) → 22:00–02:00 (4.00)']);
  expect(await booked()).toEqual({ A: others.C, Late: others.C, B: others.B, C: others.C });
});

test('a start that a colleague has corrected while the form was open counts in the hours', async () => {
  await book('08:00|||', { A: '08:00|0|16:00|8' });
  agrees.mockResolvedValue(false);
  const line = timesheetRows.rows.find((row) => row.remcost?.rcno === 'A');
  fillInNextForm({ rcfinish: '17:00' }, () =>
    remcost.save({ tableID: line?.remcost?.tableID, rcstart: '09:00', rcact: '7' }),
  );
  await editTimes(line);
  expect(await booked()).toEqual({ A: '09:00|0|17:00|8' });
});

test("who enters a man's first finish says his break with it, whatever a colleague has filled in meanwhile", async () => {
  await book('08:00|||', { A: '08:00|||' });
  agrees.mockResolvedValue(false);
  fillInNextForm({ rcfinish: '12:00' }, () => arrives('A', '08:00|0.5|16:30|8'));
  await editTimes(rowOf('A'));
  expect(await booked()).toEqual({ A: '08:00|0|12:00|4' });
});

test('a break shortens the hours of a finish that a colleague has entered meanwhile', async () => {
  await book('08:00|||', { A: '08:00|||' });
  agrees.mockResolvedValue(false);
  fillInNextForm({ rcbreaks: '0.30' }, () => arrives('A', '08:00|0|17:00|9'));
  await editTimes(rowOf('A'));
  expect(await booked()).toEqual({ A: '08:00|0.5|17:00|8.5' });
});

test('who was added by hand has begun with the action once his finish is typed', async () => {
  await book('08:00|||', { A: '|||', B: '08:00|||' });
  agrees.mockReset().mockResolvedValue(false);
  fillInNextForm({ rcfinish: '14:00' });
  await editTimes(rowOf('A'));
  expect(await booked()).toMatchObject({ A: '08:00|0|14:00|6' });
  expect(agrees.mock.calls).toMatchObject([[expect.stringMatching(/6\.00$/), { title: 'Update Diary record?' }]]);
});

test('an action that the office has corrected while its form was open gives its crew the times that it now has', async () => {
  await book('08:00|0|16:30|8.5', { A: '|||' });
  agrees.mockResolvedValue(true);
  const [action] = await diary.get({ mid: '7' });
  const corrected = { tableID: action?.tableID, ddtime: '07:00', ddfinish: '17:00', ddhoursact: '10' };
  fillInNextForm({ ddbreak: '0.30' }, () => diary.save(corrected));
  await editTimes({ diary: action as Diary, removal: {}, jobsort: '', date: '', diarysort: '' });
  expect(await booked()).toEqual({ A: '07:00|0.5|17:00|9.5' });
});

test('hours typed among the resources change nothing else', async () => {
  await book('08:00|||', { A: '08:00|0.5|17:00|8.5' });
  resourcesForm.lines.set(await remcost.get({ ddid: '7' }));
  resourcesForm.lines.select(resourcesForm.lines.rows[0]);
  fillInNextForm({ rcact: '6.00' });
  await resourcesForm.commands.find(({ text }) => text === 'Edit')?.run?.();
  expect(await booked()).toEqual({ A: '08:00|0.5|17:00|6' });
});

const full = '08:00|0.5|16:30|8';

test.each<[string, [visit: string, type: string, name: string, times: string][], copied: string[]]>([
  [
    'to who is on two visits only once',
    [
      ['7', 'Labour', 'A', '08:00|||'],
      ['8', 'Labour', 'A', '13:30|||'],
      ['8', 'Labour', 'B', '13:30|||'],
    ],
    [full, '13:30|||', full],
  ],
  [
    'to a truck with two trips on one visit only once',
    [
      ['7', 'Vehicle', 'T7', '13:00|||'],
      ['7', 'Vehicle', 'T7', '08:00|||'],
      ['7', 'Vehicle', 'T8', '|||'],
      ['7', 'Vehicle', 'T8', '|||'],
    ],
    ['13:00|||', full, full, '|||'],
  ],
  [
    'to each of the hired men under one code',
    [
      ['7', 'Labour', 'Hired', '08:00|||'],
      ['7', 'Labour', 'Hired', '08:00|||'],
      ['7', 'Labour', 'Hired', '|||'],
      ['7', 'Labour', 'Hired', '13:00|||'],
    ],
    [full, full, full, '13:00|||'],
  ],
  [
    "to nobody's line of another day",
    [
      ['6', 'Labour', 'Yesterday', '08:00|||'],
      ['7', 'Labour', 'A', '08:00|||'],
    ],
    ['08:00|||', full],
  ],
])('times are copied %s', async (_, others, copied) => {
  const day = (ddid: string) => dates.toIso(dates.daysFromNow(ddid === '6' ? -1 : 0));
  await book('08:00|||', { Source: full });
  const lines = others.map(([ddid, rctype, rcno, own]) => ({
    ...{ ddid, rctype, rcno, inid: rcno, rcdateiso: day(ddid) },
    ...cells(lineTimeColumns, own),
  }));
  const ids = await remcost.save(lines);
  await loadTimesheet();
  choose.mockResolvedValue('Copy to All Records');
  agrees.mockResolvedValue(true);
  await copySelect(rowOf('Source'));
  const stored = await remcost.getByTids(ids);
  expect(stored.map((line) => times(lineTimeColumns, line!))).toEqual(copied);
});

test('whose times have come in while others were chosen keeps them, unless the user says so', async () => {
  await book('08:00|||', { A: '08:00|0.5|16:30|8', B: '08:00|||' });
  choose.mockResolvedValue('Copy to Selected Records');
  vi.spyOn(globalLookup, 'pickMany').mockImplementation((async ({ rows: offered }: { rows: Remcost[] }) => {
    await arrives('B', '08:00|0|12:00|4');
    return { rows: offered.filter(({ rcno }) => rcno === 'B') };
  }) as never);
  agrees.mockResolvedValue(false);
  await copySelect(rowOf('A'));
  expect(agrees.mock.lastCall?.[0]).toContain('B: 08:00–12:00 (4.00) → 08:00–16:30 (8.00)');
  expect(await booked()).toMatchObject({ B: '08:00|0|12:00|4' });
});

test.each([
  ['08:00|0.5|16:00|7.5', '08:00|||', { rcfinish: '15:15' }, '08:00|0|15:15|7.25'],
  ['08:00|0.5|16:00|7.5', '|||', { rcstart: '08:15' }, '08:15|0.5|16:00|7.5'],
])('an action with %s takes over what was saved for one of its crew, and loses nothing', async (...values) => {
  const [action, own, typed, expected] = values;
  await book(action, { A: own, B: '08:00|0|19:00|11' });
  fillInNextForm(typed as Record<string, string>);
  agrees.mockReset().mockResolvedValue(true);
  await editTimes(rowOf('A'));
  expect(agrees).toHaveBeenCalledOnce();
  expect(times(entryTimeColumns, (await actionRow()).diary)).toBe(expected);
});

test('an action that was moved to today leaves the hours of yesterday alone', async () => {
  const yesterday = { Done: '10:00|0|16:00|6', Open: '10:00|||' };
  await book('08:00|||', yesterday, '7', dates.toIso(dates.daysFromNow(-1)));
  await diary.save({ tableID: (await actionRow()).diary.tableID, dddateiso: dates.toIso() });
  await remcost.save({ rctype: 'Labour', rcno: 'Today', ddid: '7', rcdateiso: dates.toIso(), rcstart: '09:00' });
  await loadTimesheet();
  agrees.mockResolvedValue(true);
  fillInNextForm({ rcfinish: '13:00' });
  await editTimes(rowOf('Today'));
  expect(agrees.mock.lastCall?.[0]).toContain('Finish: – → 13:00');
  fillInNextForm({ ddfinish: '15:00' });
  await editTimes(await actionRow());
  expect(await booked()).toEqual({ ...yesterday, Today: '09:00|0|15:00|6' });
  fillInNextForm({ rcfinish: '17:00' });
  await editTimes(rowOf('Open'));
  expect(times(entryTimeColumns, (await actionRow()).diary)).toBe('09:00|0|15:00|6');
});

test('what was worked today is not done on the day to which the office moves the action while its form is open', async () => {
  const told = vi.fn();
  const stop = events.on('notice', told);
  await book('14:00|||', { A: '|||', B: '|||' });
  const { tableID } = (await actionRow()).diary;
  const tomorrow = dates.toIso(dates.daysFromNow(1));
  fillInNextForm({ ddfinish: '16:30' }, () => diary.save({ tableID, dddateiso: tomorrow }));
  agrees.mockResolvedValue(true);
  await editTimes(await actionRow());
  expect(times(entryTimeColumns, (await actionRow()).diary)).toBe('14:00|||');
  expect(await booked()).toEqual({ A: '14:00|0|16:30|2.5', B: '14:00|0|16:30|2.5' });
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ params: expect.stringContaining('16:30') }));
  stop();
  fillInNextForm({ rcfinish: '17:00' }, () =>
    remcost.save({ tableID: rowOf('A')!.remcost!.tableID, rcdateiso: tomorrow }),
  );
  await editTimes(rowOf('A'));
  expect((await remcost.get({ ddid: '7' })).map(({ rcdateiso }) => rcdateiso)).toEqual([dates.toIso(), dates.toIso()]);
});

test('the customer to whom the office has sent the crew hears of its start, and not the one before', async () => {
  await removal.save([
    { rnumber: 'R1', rfmobile: '07700 900111' },
    { rnumber: 'R2', rfmobile: '07700 900222' },
  ]);
  const setting = { ctype: 'Setting', ccode: 'SendSMSOnDiaryEdit', cvalue: 'Yes', ccomments: 'Here at <StartTime>.' };
  fillCodes([blankRow<CodeRow>(setting)]);
  const sent = vi.spyOn(mail, 'sendSMS').mockResolvedValue({ status: 'handedOver' });
  await book('|||', { A: '|||' });
  const { tableID } = (await actionRow()).diary;
  await diary.save({ tableID, rpidnumber: 'R1', ddkeyaction: 'Uplift' });
  agrees.mockResolvedValue(false);
  await loadTimesheet();
  fillInNextForm({ rcstart: '10:15' }, () => diary.save({ tableID, rpidnumber: 'R2' }));
  await editTimes(rowOf('A'));
  expect(sent.mock.calls.map(([{ mobile, number }]) => [mobile, number])).toEqual([['07700 900222', 'R2']]);
});

test('hours that were corrected stay when the form is opened and something else is changed', async () => {
  await book('13:30|||', { A: '13:30|0|17:15|4.5' });
  fillInNextForm({ rcqty: '2' });
  agrees.mockResolvedValue(false);
  await editTimes(rowOf('A'));
  expect(await booked()).toEqual({ A: '13:30|0|17:15|4.5' });
});

test('the hours of an action that was moved to another job are listed there alone', async () => {
  await book('08:00|||', { A: '08:00|0|12:30|4.5' });
  const [line] = await remcost.get({ ddid: '7' });
  await remcost.save({ tableID: line?.tableID, rpidnumber: 'R1' });
  await remcost.save({ rctype: 'Labour', rcno: 'B', rpidnumber: 'R1', rcdateiso: dates.toIso() });
  await diary.save({ tableID: (await actionRow()).diary.tableID, rpidnumber: 'R2' });
  const listed = async (rp: string) => (await readTimesheetLines({ rp })).map(({ remcost: { rcno } }) => rcno);
  expect([await listed('R1'), await listed('R2')]).toEqual([['B'], ['A']]);
});

test("beside the day of work, the last day of each man's own week is listed as far as it has no finish", async () => {
  const before = (days: number) => dates.toIso(dates.daysFromNow(-days));
  await book('08:00|||', { LongAgo: '08:00|||' }, '5', before(8));
  await book('08:00|||', { Forgotten: '08:00|||', Night: '08:00|||' }, '7', before(4));
  await book('20:00|||', { Night: '20:00|||', Early: '20:00|0|22:00|2' }, '8', before(3));
  await book('08:00|||', { Done: '08:00|0|16:00|8', Today: '|||' }, '9');
  await book('08:00|||', { Tomorrow: '|||' }, '10', before(-1));
  const listed = () =>
    timesheetRows.rows.flatMap((row) => (row.remcost ? `${row.remcost.rcno} ${row.remcost.ddid}` : [])).sort();
  expect(listed()).toEqual(['Done 9', 'Forgotten 7', 'Night 8', 'Today 9']);
  expect(nameTexts(rowOf('Night')!, 'Resource', false)).toContain(dates.display(before(3)));
  agrees.mockResolvedValue(false);
  fillInNextForm({ rcfinish: '23:00' });
  await editTimes(rowOf('Night'));
  expect(listed()).toEqual(['Done 9', 'Forgotten 7', 'Today 9']);
});
