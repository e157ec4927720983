import { expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { editTimes } from '#forms/timesheet/editing';
import { loadTimesheet, timesheetRows, timesheetState } from '#forms/timesheet/timesheetList';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { readCrewLines } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from '../twoPhones/bothPhones';

const VISIT = '3001';
const [TODAY, TOMORROW] = [dates.toIso(), dates.toIso(dates.daysFromNow(1))];

const entryThere = async () => (await device.officeRows('Diary', { ddid: VISIT }))[0];
const lineThere = async () => (await device.officeRows('Remcost', { rcno: 'Karim Bell', rctype: 'Labour' }))[0]!;

async function start(): Promise<void> {
  const [entry] = await diary.get({ mid: VISIT });
  await diary.complete(entry!.tableID, 'S');
}

async function finish(rcfinish: string): Promise<void> {
  timesheetState.isJob = true;
  await setCurrentRemoval(JOB);
  await loadTimesheet();
  fillInNextForm({ rcfinish });
  await editTimes(timesheetRows.rows.find((row) => row.remcost?.rcno === 'Karim Bell'));
}

test('an entry stays on the job to which the office has moved it, with what was entered on it meanwhile', async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  await switchToPhoneOf('KB');
  expect(await device.send({ rpidnumber: 'R10272' })).toBe(true);
  await start();
  await finish('12:15');
  await device.editOfficeRows('Diary', { ddid: VISIT, rpidnumber: 'R10260' });
  await device.editOfficeRows('Remcost', { rcid: (await lineThere()).rcid!, ddid: '3006', rpidnumber: 'R10272' });
  const told = vi.fn();
  events.on('notice', told);
  await syncJob();
  await syncJob();
  expect(told).not.toHaveBeenCalled();
  expect(await entryThere()).toMatchObject({ rpidnumber: 'R10260', ddcompleted: 'S', ddfinish: '12:15' });
  expect(await lineThere()).toMatchObject({ ddid: '3006', rpidnumber: 'R10272', rcfinish: '12:15' });
  expect(await device.pendingChanges()).toEqual([]);
});

test('hours that were added on a visit go to the job to which the office has moved it', async () => {
  await switchToPhoneOf('KB');
  const line = { rctype: 'Labour', rcno: 'Ann Blake', ddid: VISIT, rpidnumber: JOB, rcunique: 'ann', rcact: '2' };
  await remcost.save({ ...line, rcdateiso: TODAY });
  await device.editOfficeRows('Diary', { ddid: VISIT, rpidnumber: 'R10260' });
  await device.simulateFault({ down: true, about: 'Ann Blake' });
  await device.sendWithResult();
  expect((await device.pendingChanges()).map(({ sfk }) => sfk)).toEqual(['R10260']);
  await syncJob();
  expect(await device.officeRows('Remcost', { rcunique: 'ann' })).toMatchObject([{ rpidnumber: 'R10260', rcact: '2' }]);
  expect(await device.pendingChanges()).toEqual([]);
});

test('what was done today is not done on the day to which the office moves the entry meanwhile', async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  const told = vi.fn();
  events.on('notice', told);
  await switchToPhoneOf('KB');
  await start();
  await finish('12:15');
  const [entry] = await diary.get({ mid: VISIT });
  await diary.complete(entry!.tableID, 'Y');
  await device.editOfficeRows('Diary', { ddid: VISIT, dddate: '@1', dddateiso: '@1' });
  await device.editOfficeRows('Remcost', { rcid: (await lineThere()).rcid!, rcdate: '@1', rcdateiso: '@1' });
  await syncJob();
  await syncJob();
  const there = await entryThere();
  expect([there?.dddateiso, there?.ddtime, there?.ddfinish || '', there?.ddcompleted || '']).toEqual([
    TOMORROW,
    '08:00',
    '',
    '',
  ]);
  expect(await lineThere()).toMatchObject({ rcdateiso: TODAY, rcfinish: '12:15' });
  const lines = await remcost.get({ ddid: VISIT, type: 'Labour' });
  expect(lines.find(({ rcno }) => rcno === 'Karim Bell')).toMatchObject({ rcdateiso: TODAY });
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: 'Visit Moved' }));
});

test.each([
  ['alone', {}],
  ['with its crew', { rpidnumber: 'R10260', rcdate: '@1', rcdateiso: '@1' }],
])(
  'hours stay with their customer when the office uses the visit for another one, another day, %s',
  async (_, moved) => {
    vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
    await switchToPhoneOf('KB');
    expect(await device.send({ rpidnumber: 'R10260' })).toBe(true);
    await finish('12:15');
    await remcost.save({ rctype: 'Labour', rcno: 'Ann', ddid: VISIT, rpidnumber: JOB, rcact: '2', rcdateiso: TODAY });
    await device.editOfficeRows('Diary', { ddid: VISIT, rpidnumber: 'R10260', dddate: '@1', dddateiso: '@1' });
    await device.editOfficeRows('Remcost', { rcid: (await lineThere()).rcid!, ...moved });
    await syncJob();
    await syncJob();
    for (const rcno of ['Karim Bell', 'Ann'])
      expect(await device.officeRows('Remcost', { rcno, ddid: VISIT })).toMatchObject([
        { rpidnumber: JOB, rcdateiso: TODAY },
      ]);
    const hoursOf = async (rp: string) =>
      (await readCrewLines({ rp, type: 'Labour' })).flatMap(({ rcno, rcact }) => (Number(rcact) ? rcno : [])).sort();
    expect([await hoursOf(JOB), await hoursOf('R10260')]).toEqual([['Ann', 'Karim Bell'], []]);
  },
);

/** KB has the visit open; answers it, and what he hears from then on. */
async function openVisit() {
  const told = vi.fn();
  events.on('notice', told);
  await switchToPhoneOf('KB');
  const entry = (await diary.get({ mid: VISIT }))[0]!;
  await setCurrentRemoval(JOB);
  await setCurrentDiary(entry.tableID);
  return { told, entry };
}

test.each([
  ['job', { rpidnumber: 'R10260' }, 'Ring twice', 'Lift booked for 9:15'],
  ['day', { dddate: '@1', dddateiso: '@1' }, '', 'Ring twice'],
])(
  'who has a visit open that the office moves to another %s has it no more, and what he enters stays with its customer',
  async (...given) => {
    const [, moved, left, comment] = given;
    const { told, entry } = await openVisit();
    await device.editOfficeRows('Diary', { ddid: VISIT, ...moved });
    await diary.save({ tableID: entry.tableID, ddcomment: 'Ring twice' });
    await syncJob();
    expect(told.mock.calls.map(([{ params }]) => params)).toEqual(left ? [expect.stringContaining(left)] : []);
    expect([current.removal.rnumber, current.diary.ddid]).toEqual([JOB, '']);
    expect((await entryThere())?.ddcomment).toBe(comment);
  },
);

test('who has only begun a visit has nothing to read when the office moves it to another day', async () => {
  const { told } = await openVisit();
  await start();
  await device.editOfficeRows('Diary', { ddid: VISIT, dddate: '@1', dddateiso: '@1' });
  await syncJob();
  expect(told).not.toHaveBeenCalled();
  expect((await entryThere())?.ddcompleted || '').toBe('');
});

test('who has a visit open that the office makes anew enters nothing more on the old one', async () => {
  const { told } = await openVisit();
  await device.editOfficeRows('Diary', { ...(await entryThere()), ddid: '3901' });
  await device.editOfficeRows('Diary', { ddid: VISIT, deleted: 'Y' });
  await syncJob();
  expect(told).not.toHaveBeenCalled();
  expect([current.removal.rnumber, current.diary.ddid]).toEqual([JOB, '']);
});
