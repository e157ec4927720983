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

/*
 * The office moves an appointment to another job or day while Karim Bell (KB) works on it. The office decides where the
 * appointment belongs, and the crew decides what was done and when.
 */

/** An appointment today, at which Karim Bell works for the job. */
const APPOINTMENT = '3001';
const [TODAY, TOMORROW] = [dates.toIso(), dates.toIso(dates.daysFromNow(1))];
/** The practice office replaces "@1" with the date of tomorrow. */
const MOVED_TO_TOMORROW = { dddate: '@1', dddateiso: '@1' };

const readAppointmentAtOffice = async () => (await device.officeRows('Diary', { ddid: APPOINTMENT }))[0];
const readKarimsLineAtOffice = async () =>
  (await device.officeRows('Remcost', { rcno: 'Karim Bell', rctype: 'Labour' }))[0]!;

async function startAppointment(): Promise<void> {
  const [entry] = await diary.get({ mid: APPOINTMENT });
  await diary.complete(entry!.tableID, 'S');
}

async function enterFinishTime(rcfinish: string): Promise<void> {
  timesheetState.isJob = true;
  await setCurrentRemoval(JOB);
  await loadTimesheet();
  fillInNextForm({ rcfinish });
  await editTimes(timesheetRows.rows.find((row) => row.remcost?.rcno === 'Karim Bell'));
}

test('if the office moves an appointment to another job while the crew enters hours, both changes stay', async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  await switchToPhoneOf('KB');
  expect(await device.send({ rpidnumber: 'R10272' })).toBe(true);
  await startAppointment();
  await enterFinishTime('12:15');
  // The office moves the appointment to one job, and Karim Bell to an appointment of another job.
  await device.editOfficeRows('Diary', { ddid: APPOINTMENT, rpidnumber: 'R10260' });
  const { rcid } = await readKarimsLineAtOffice();
  await device.editOfficeRows('Remcost', { rcid: rcid!, ddid: '3006', rpidnumber: 'R10272' });
  const onNotice = vi.fn();
  events.on('notice', onNotice);
  await syncJob();
  await syncJob();
  expect(onNotice).not.toHaveBeenCalled();
  expect(await readAppointmentAtOffice()).toMatchObject({
    rpidnumber: 'R10260',
    ddcompleted: 'S',
    ddfinish: '12:15',
  });
  expect(await readKarimsLineAtOffice()).toMatchObject({ ddid: '3006', rpidnumber: 'R10272', rcfinish: '12:15' });
  expect(await device.pendingChanges()).toEqual([]);
});

test('new hours of an appointment follow it to the job to which the office has moved it', async () => {
  await switchToPhoneOf('KB');
  const hours = {
    rctype: 'Labour',
    rcno: 'Ann Blake',
    ddid: APPOINTMENT,
    rpidnumber: JOB,
    rcunique: 'ann',
    rcact: '2',
  };
  await remcost.save({ ...hours, rcdateiso: TODAY });
  await device.editOfficeRows('Diary', { ddid: APPOINTMENT, rpidnumber: 'R10260' });
  // The phone receives the moved appointment, but its own hours don't reach the office yet.
  await device.simulateFault({ down: true, about: 'Ann Blake' });
  await device.sendWithResult();
  expect((await device.pendingChanges()).map(({ sfk }) => sfk)).toEqual(['R10260']);
  await syncJob();
  expect(await device.officeRows('Remcost', { rcunique: 'ann' })).toMatchObject([{ rpidnumber: 'R10260', rcact: '2' }]);
  expect(await device.pendingChanges()).toEqual([]);
});

test('if the office moves an appointment to tomorrow, today’s hours stay on today, and tomorrow nothing is done yet', async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  const onNotice = vi.fn();
  events.on('notice', onNotice);
  await switchToPhoneOf('KB');
  await startAppointment();
  await enterFinishTime('12:15');
  const [entry] = await diary.get({ mid: APPOINTMENT });
  await diary.complete(entry!.tableID, 'Y');
  await device.editOfficeRows('Diary', { ddid: APPOINTMENT, ...MOVED_TO_TOMORROW });
  const { rcid } = await readKarimsLineAtOffice();
  await device.editOfficeRows('Remcost', { rcid: rcid!, rcdate: '@1', rcdateiso: '@1' });
  await syncJob();
  await syncJob();
  const officeEntry = await readAppointmentAtOffice();
  expect([
    officeEntry?.dddateiso,
    officeEntry?.ddtime,
    officeEntry?.ddfinish || '',
    officeEntry?.ddcompleted || '',
  ]).toEqual([TOMORROW, '08:00', '', '']);
  expect(await readKarimsLineAtOffice()).toMatchObject({ rcdateiso: TODAY, rcfinish: '12:15' });
  const storedLines = await remcost.get({ ddid: APPOINTMENT, type: 'Labour' });
  expect(storedLines.find(({ rcno }) => rcno === 'Karim Bell')).toMatchObject({ rcdateiso: TODAY });
  expect(onNotice).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: 'Visit Moved' }));
});

test.each([
  ['alone', {}],
  ['with its crew', { rpidnumber: 'R10260', rcdate: '@1', rcdateiso: '@1' }],
])(
  'if the office moves an appointment (%s) to another customer and day, the hours of today stay with today’s customer',
  async (_, changesOfCrew) => {
    vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
    await switchToPhoneOf('KB');
    expect(await device.send({ rpidnumber: 'R10260' })).toBe(true);
    await enterFinishTime('12:15');
    const hoursOfAnn = { rctype: 'Labour', rcno: 'Ann', ddid: APPOINTMENT, rpidnumber: JOB, rcact: '2' };
    await remcost.save({ ...hoursOfAnn, rcdateiso: TODAY });
    await device.editOfficeRows('Diary', { ddid: APPOINTMENT, rpidnumber: 'R10260', ...MOVED_TO_TOMORROW });
    const { rcid } = await readKarimsLineAtOffice();
    await device.editOfficeRows('Remcost', { rcid: rcid!, ...changesOfCrew });
    await syncJob();
    await syncJob();
    for (const rcno of ['Karim Bell', 'Ann'])
      expect(await device.officeRows('Remcost', { rcno, ddid: APPOINTMENT })).toMatchObject([
        { rpidnumber: JOB, rcdateiso: TODAY },
      ]);
    const readPeopleWithHours = async (rp: string) =>
      (await readCrewLines({ rp, type: 'Labour' })).flatMap(({ rcno, rcact }) => (Number(rcact) ? rcno : [])).sort();
    expect([await readPeopleWithHours(JOB), await readPeopleWithHours('R10260')]).toEqual([['Ann', 'Karim Bell'], []]);
  },
);

async function selectAppointment() {
  const onNotice = vi.fn();
  events.on('notice', onNotice);
  await switchToPhoneOf('KB');
  const entry = (await diary.get({ mid: APPOINTMENT }))[0]!;
  await setCurrentRemoval(JOB);
  await setCurrentDiary(entry.tableID);
  return { onNotice, entry };
}

// The comment that the user has entered is about the customer. So it moves to another day, but not to another customer.
// There, a notice shows it to the user instead.
test.each([
  ['job', { rpidnumber: 'R10260' }, 'Ring twice', 'Lift booked for 9:15'],
  ['day', MOVED_TO_TOMORROW, '', 'Ring twice'],
])(
  'if the office moves the selected appointment to another %s, it is no longer selected, and no other customer gets its comment',
  async (...testCase) => {
    const [, move, commentInNotice, commentAtOffice] = testCase;
    const { onNotice, entry } = await selectAppointment();
    await device.editOfficeRows('Diary', { ddid: APPOINTMENT, ...move });
    await diary.save({ tableID: entry.tableID, ddcomment: 'Ring twice' });
    await syncJob();
    const noticeTexts = onNotice.mock.calls.map(([{ params }]) => params);
    expect(noticeTexts).toEqual(commentInNotice ? [expect.stringContaining(commentInNotice)] : []);
    expect([current.removal.rnumber, current.diary.ddid]).toEqual([JOB, '']);
    expect((await readAppointmentAtOffice())?.ddcomment).toBe(commentAtOffice);
  },
);

test('if the office moves a started appointment without any hours to another day, it isn’t started there', async () => {
  const { onNotice } = await selectAppointment();
  await startAppointment();
  await device.editOfficeRows('Diary', { ddid: APPOINTMENT, ...MOVED_TO_TOMORROW });
  await syncJob();
  expect(onNotice).not.toHaveBeenCalled();
  expect((await readAppointmentAtOffice())?.ddcompleted || '').toBe('');
});

test('if the office replaces the selected appointment with a new one, the old one is no longer selected', async () => {
  const { onNotice } = await selectAppointment();
  await device.editOfficeRows('Diary', { ...(await readAppointmentAtOffice()), ddid: '3901' });
  await device.editOfficeRows('Diary', { ddid: APPOINTMENT, deleted: 'Y' });
  await syncJob();
  expect(onNotice).not.toHaveBeenCalled();
  expect([current.removal.rnumber, current.diary.ddid]).toEqual([JOB, '']);
});
