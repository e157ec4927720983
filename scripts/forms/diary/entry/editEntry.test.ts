import { beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { DiaryEntry } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { blankRow, type ReferenceRow } from '#session/rows';
import { editDiaryEntry } from './editEntry';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

test.each<[Record<string, string>, Partial<DiaryEntry>]>([
  [{ ddhoursact: '9.00' }, { ddhoursact: '9' }],
  [{ ddtime: '10:00' }, { ddtime: '10:00' }],
  [{ dddate: '2026-03-04' }, { dddate: '04/03/26', dddateiso: '2026-03-04' }],
  [{ dddate: '' }, { dddate: '', dddateiso: '' }],
])(
  'entering %o in the form of an entry changes neither its crew nor its job, and the user is asked nothing',
  async (...values) => {
    const [enteredValues, changedColumns] = values;
    const askYesNo = vi.spyOn(message, 'askYesNo');
    const [jobId = 0] = await removal.save({ rnumber: '1234', rsminspectioniso: '2026-03-02', rsmtime: '08:00' });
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
    fillInNextForm(enteredValues);
    await editDiaryEntry({ tableID: id } as DiaryEntry, {});
    expect(await diary.getByTid(id)).toMatchObject([{ ...entry, ...changedColumns }]);
    expect(current.diary).toMatchObject({ ...entry, ...changedColumns });
    expect(await remcost.get({ ddid: '7' })).toMatchObject([line, { ...line, rctype: 'Vehicle', rcno: 'T7' }]);
    expect(await removal.getByTid(jobId)).toMatchObject([{ rsminspectioniso: '2026-03-02', rsmtime: '08:00' }]);
    expect(askYesNo).not.toHaveBeenCalled();
  },
);

test('if the office moves an entry to another customer while its form is open, comments for the old one are not saved', async () => {
  const onNotice = vi.fn();
  const stopListening = events.on('notice', onNotice);
  const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', rpidnumber: 'R1', dddateiso: '2026-03-02' });
  fillInNextForm({ ddcomment: 'Alarm code 5512', ddtime: '09:00' }, () =>
    diary.save({ tableID: id, rpidnumber: 'R2' }),
  );
  await editDiaryEntry({ tableID: id } as DiaryEntry, {});
  stopListening();
  expect(await diary.getByTid(id)).toMatchObject([{ ddcomment: '', ddtime: '09:00', dddesc: 'Crating' }]);
  const params = 'Crating - R1 - 02/03/2026\n→ Crating - R2 - 02/03/2026\nAlarm code 5512';
  expect(onNotice).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ params }));
});

test.each([
  [{ ddcomment: 'Bring foam' }, ['Crating', 'CRATE2', 'W']],
  [{ dddiary: 'O, F' }, ['Crating', 'CRATE2', 'OF']],
  [{ dddesc: 'Uplift' }, ['Uplift', 'UP', 'O']],
])(
  'after %o was entered in its form, an entry has the description, type and diaries %o',
  async (enteredValues, expected) => {
    const createAction = (cdesc: string, ccode: string) =>
      blankRow<ReferenceRow>({ ctype: 'Action', ccode, cdesc, ckeyaction: cdesc, cdiary: 'O' });
    fillCodes([createAction('Crating', 'CRATE'), createAction('Uplift', 'UP')]);
    const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', ddtype: 'CRATE2', dddiary: 'W' });
    fillInNextForm(enteredValues as Record<string, string>);
    await editDiaryEntry({ tableID: id } as DiaryEntry, {});
    const [{ dddesc, ddtype, dddiary } = {} as DiaryEntry] = await diary.getByTid(id);
    expect([dddesc, ddtype, dddiary]).toEqual(expected);
  },
);
