import { beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { Diary } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { blankRow, type CodeRow } from '#session/rows';
import { editEntry } from './editEntry';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

test.each<[Record<string, string>, Partial<Diary>]>([
  [{ ddhoursact: '9.00' }, { ddhoursact: '9' }],
  [{ ddtime: '10:00' }, { ddtime: '10:00' }],
  [{ dddate: '2026-03-04' }, { dddate: '04/03/26', dddateiso: '2026-03-04' }],
  [{ dddate: '' }, { dddate: '', dddateiso: '' }],
])('an entry in whose form %o is typed changes itself only, and nothing is asked', async (typed, changed) => {
  const agrees = vi.spyOn(message, 'askYesNo');
  const [job = 0] = await removal.save({ rnumber: '1234', rsminspectioniso: '2026-03-02', rsmtime: '08:00' });
  const times = { ddtime: '08:00', ddbreak: '0', ddfinish: '15:00', ddhoursact: '7', ddcompleted: 'Y' };
  const entry = {
    ddid: '7',
    rpidnumber: '1234',
    dddesc: 'Visit',
    ddkeyaction: 'Survey',
    dddateiso: '2026-03-02',
    ...times,
  };
  const [id = 0] = await diary.save(entry);
  const line = { ddid: '7', rctype: 'Labour', rcno: 'Jo', rcdateiso: '2026-03-02', rcstart: '08:00', rcact: '' };
  await remcost.save([line, { ...line, rctype: 'Vehicle', rcno: 'T7' }]);
  await setCurrentDiary(id);
  fillInNextForm(typed);
  await editEntry({ tableID: id } as Diary, {});
  expect(await diary.getByTid(id)).toMatchObject([{ ...entry, ...changed }]);
  // Who is at this visit goes on with its new times and day.
  expect(current.diary).toMatchObject({ ...entry, ...changed });
  expect(await remcost.get({ ddid: '7' })).toMatchObject([line, { ...line, rctype: 'Vehicle', rcno: 'T7' }]);
  expect(await removal.getByTid(job)).toMatchObject([{ rsminspectioniso: '2026-03-02', rsmtime: '08:00' }]);
  expect(agrees).not.toHaveBeenCalled();
});

test('what is typed for one customer stays out of the visit when the office gives it to another one meanwhile', async () => {
  const told = vi.fn();
  const stop = events.on('notice', told);
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', rpidnumber: 'R1', dddateiso: '2026-03-02' });
  fillInNextForm({ ddcomment: 'Alarm code 5512', ddtime: '09:00' }, () =>
    diary.save({ tableID: id, rpidnumber: 'R2' }),
  );
  await editEntry({ tableID: id } as Diary, {});
  stop();
  expect(await diary.getByTid(id)).toMatchObject([{ ddcomment: '', ddtime: '09:00', dddesc: 'Crating' }]);
  const params = 'Crating - R1 - 02/03/2026\n→ Crating - R2 - 02/03/2026\nAlarm code 5512';
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ params }));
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
    fillInNextForm(typed as Record<string, string>);
    await editEntry({ tableID: id } as Diary, {});
    const [{ dddesc, ddtype, dddiary } = {} as Diary] = await diary.getByTid(id);
    expect([dddesc, ddtype, dddiary]).toEqual(now);
  },
);
