import { beforeEach, expect, test, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import type { Diary, Remcost } from '#database/rows';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { events } from '#session/events';
import { blankRow, type CodeRow } from '#session/rows';
import { dates } from '#values/time/dates';
import { editEntry } from './editEntry';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

const entry = ([ddtime, ddbreak, ddfinish, ddhoursact]: string[]) => ({ ddtime, ddbreak, ddfinish, ddhoursact });
const line = ([rcstart, rcbreaks, rcfinish, rcact]: string[]) => ({ rcstart, rcbreaks, rcfinish, rcact });
const times = (row: object) => Object.values(row).join('|');

const day = '08:00|0.5|17:00|8.5';

test.each<[string, Partial<Diary>, string, Record<string, string>, Record<string, string>]>([
  [
    day,
    { ddtime: '09:00' },
    '09:00|0.5|17:00|7.5',
    { along: day, late: '12:00|0|17:00|5', early: '08:00|0|12:00|4', planned: '|||' },
    { along: '09:00|0.5|17:00|7.5', late: '12:00|0|17:00|5', early: '09:00|0|12:00|3', planned: '|||' },
  ],
  [
    day,
    { ddhoursact: '8.00' },
    '08:00|1|17:00|8',
    { along: day, planned: '|||' },
    { along: '08:00|1|17:00|8', planned: '08:00|1|17:00|8' },
  ],
  [day, { ddtime: '18:00' }, '18:00|0.5|17:00|8.5', {}, {}],
  [
    '22:00|0|06:00|8',
    { ddtime: '23:00' },
    '23:00|0|06:00|7',
    { night: '22:00|0|06:00|8' },
    { night: '23:00|0|06:00|7' },
  ],
  ['08:00|||', { ddtime: '09:00' }, '09:00|||', { begun: '08:00|||' }, { begun: '09:00|||' }],
  ['08:00|||', { ddhoursact: '4.30' }, '08:00|||4.5', { begun: '08:00|||' }, { begun: '08:00|||4.5' }],
])(
  'an entry with %s in whose form %o is typed has %s, and its crew follows',
  async (before, typed, after, crew, now) => {
    const agrees = vi.spyOn(message, 'agrees').mockResolvedValue(true);
    const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Uplift', ...entry(before.split('|')) });
    const booked = Object.entries(crew).map(([rcno, own]) => ({
      ddid: '7',
      rctype: 'Labour',
      rcno,
      ...line(own.split('|')),
    }));
    await remcost.save(booked);
    const [stored] = await diary.getByTid(id);
    fillsIn(typed as Record<string, string>);
    await editEntry(stored as Diary, {});
    const [{ ddtime, ddbreak, ddfinish, ddhoursact } = {} as Diary] = await diary.getByTid(id);
    expect(times({ ddtime, ddbreak, ddfinish, ddhoursact })).toBe(after);
    const lines: Remcost[] = await remcost.get({ ddid: '7' });
    const found = lines.map(({ rcno, rcstart, rcbreaks, rcfinish, rcact }) => [
      rcno,
      times({ rcstart, rcbreaks, rcfinish, rcact }),
    ]);
    expect(Object.fromEntries(found)).toEqual(now);
    // Whoever has no hours yet gets the first ones without a question.
    const isFirst = !!typed.ddhoursact && before.endsWith('|');
    expect(agrees).toHaveBeenCalledTimes(Number(!isFirst && JSON.stringify(crew) !== JSON.stringify(now)));
    agrees.mockReset();
  },
);

test('more hours than lie between start and finish would reach nobody of the crew: they are refused', async () => {
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Uplift', ...entry(['08:00', '0', '15:00', '7']) });
  fillsIn({ ddhoursact: '9.00' });
  await expect(editEntry({ tableID: id } as Diary, {})).rejects.toThrow('08:00–15:00');
});

test('an entry that goes to another day takes along the crew that was booked for it', async () => {
  vi.spyOn(message, 'agrees').mockResolvedValue(true);
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Uplift', dddate: '02/03/2026', dddateiso: '2026-03-02' });
  const days = { Jo: '2026-03-02', Kim: '2026-03-01' };
  const lines = Object.entries(days).map(([rcno, rcdateiso]) => ({ ddid: '7', rctype: 'Labour', rcno, rcdateiso }));
  await remcost.save(lines);
  await remcost.save({ ...lines[0], rcno: 'Worked', rcstart: '09:00', rcfinish: '14:00', rcact: '5' });
  fillsIn({ dddate: '2026-03-04' });
  await editEntry((await diary.getByTid(id))[0] as Diary, {});
  expect((await remcost.get({ ddid: '7' })).map(({ rcno, rcdate, rcdateiso }) => [rcno, rcdate, rcdateiso])).toEqual([
    ['Jo', '04/03/26', '2026-03-04'],
    ['Kim', '', '2026-03-01'],
    ['Worked', '', '2026-03-02'],
  ]);
});

test.each([
  ['ahead begins anew', 7, ['08:00', '', '', '', '']],
  ['on which it was done keeps what was entered', -7, ['08:00', '0.5', '15:00', '6.5', 'Y']],
])('an entry that goes to a day %s', async (_, days, expected) => {
  const times = entry(['08:00', '0.5', '15:00', '6.5']);
  const [id = 0] = await diary.save({ dddesc: 'Uplift', dddateiso: dates.toIso(), ddcompleted: 'Y', ...times });
  fillsIn({ dddate: dates.toIso(dates.inDays(days)) });
  await editEntry({ tableID: id } as Diary, {});
  const [{ ddtime, ddbreak, ddfinish, ddhoursact, ddcompleted } = {} as Diary] = await diary.getByTid(id);
  expect([ddtime, ddbreak, ddfinish, ddhoursact, ddcompleted]).toEqual(expected);
});

test.each([
  ['2026-03-02', '2026-03-02', ''],
  ['', '', 'Later'],
])('an entry of the day "%s" keeps a day if it has one', async (dddateiso, expected, comment) => {
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Uplift', dddateiso });
  fillsIn({ dddate: '', ddcomment: 'Later' });
  await editEntry((await diary.getByTid(id))[0] as Diary, {});
  expect(await diary.getByTid(id)).toMatchObject([{ dddateiso: expected, ddcomment: comment }]);
});

test.each([
  ['takes the survey date of its job along', 'Survey', '2026-12-27', ['2026-12-28', '10:00']],
  ['leaves a job alone that says another day', 'Survey', '2026-11-02', ['2026-11-02', '09:00']],
  ['is no survey', 'Uplift', '2026-12-27', ['2026-12-27', '09:00']],
])('an entry that is put off %s', async (_, ddkeyaction, rsminspectioniso, expected) => {
  const [job = 0] = await removal.save({ rnumber: '1234', rsminspectioniso, rsmtime: '09:00' });
  const day = { dddate: '27/12/2026', dddateiso: '2026-12-27', ddtime: '09:00' };
  const [id = 0] = await diary.save({ rpidnumber: '1234', dddesc: 'Visit', ddkeyaction, ...day });
  fillsIn({ dddate: '2026-12-28', ddtime: '10:00' });
  await editEntry({ tableID: id } as Diary, {});
  expect(await diary.getByTid(id)).toMatchObject([{ dddateiso: '2026-12-28' }]);
  const [stored] = await removal.getByTid(job);
  expect([stored?.rsminspectioniso, stored?.rsmtime]).toEqual(expected);
});

test('what is typed for one customer stays out of the visit when the office gives it to another one meanwhile', async () => {
  const told = vi.fn();
  const stop = events.on('notice', told);
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', rpidnumber: 'R1', dddateiso: '2026-03-02' });
  fillsIn({ ddcomment: 'Alarm code 5512', ddtime: '09:00' }, () => diary.save({ tableID: id, rpidnumber: 'R2' }));
  await editEntry({ tableID: id } as Diary, {});
  stop();
  expect(await diary.getByTid(id)).toMatchObject([{ ddcomment: '', ddtime: '09:00', dddesc: 'Crating' }]);
  const params = 'Crating - R1\n→ Crating - R2\nAlarm code 5512';
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ params, toOffice: params }));
});

test.each([
  [{ ddcomment: 'Bring foam' }, ['Crating', 'CRATE2', 'W']],
  [{ dddiary: 'O, F' }, ['Crating', 'CRATE2', 'OF']],
  [{ dddesc: 'Uplift' }, ['Uplift', 'UP', 'O']],
])(
  'an entry in whose form %o is typed stands in the diaries of its action only when that is new',
  async (typed, now) => {
    const action = (cdesc: string, ccode: string) =>
      blankRow<CodeRow>({ ctype: 'Action', ccode, cdesc, ckeyaction: cdesc, cdiary: 'O' });
    fillCodes([action('Crating', 'CRATE'), action('Uplift', 'UP')]);
    const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', ddtype: 'CRATE2', dddiary: 'W' });
    fillsIn(typed as Record<string, string>);
    await editEntry({ tableID: id } as Diary, {});
    const [{ dddesc, ddtype, dddiary } = {} as Diary] = await diary.getByTid(id);
    expect([dddesc, ddtype, dddiary]).toEqual(now);
  },
);
