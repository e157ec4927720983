import { expect, test, vi } from 'vitest';
import { finishTaskIfComplete } from '#core/review/completion';
import { Review } from '#core/review/review';
import { receiveUserSettings } from '#core/user/receive';
import type { PageVisit } from '#core/view/pages/visit';
import { openReview } from '#forms/reviews/openReview';
import { ReviewSession } from '#forms/reviews/reviewSession';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { JOB, readStoredJob, startDeviceWithJobs } from '../testDevice';

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => undefined }));

const device = await startDeviceWithJobs();

const openTruckCheck = () => openReview({ submenu: 'TruckCheck' });

test('if the office gives a daily task other questions, the task is complete only after these are answered', async () => {
  const taskCode = (await device.officeRows('Code', { ccode: 'DailyVehicleStart' }))[0]!;
  const today = plainDates.toDefault();
  const readTaskStatus = async () =>
    (await remcost.get({ type: 'Menu', desc: 'Vehicle check' })).map((row) => row.rcstatus);
  await remcost.tasks();
  // The task now opens the list "TruckCheck", which has one question.
  await device.editOfficeRows('Code', [
    { rowid: taskCode.rowid!, cdefault: 'TruckCheck' },
    { ctype: 'Rating', cdefault: 'TruckCheck', ccode: 'TruckOil', cdesc: 'Oil', cex: 'radio', cprogram: 'Yes,No' },
  ]);

  await receiveUserSettings('JS', current.sync.password);
  // The status "S" means that the task is started.
  await remcost.updateTask('DailyVehicleStart', today, 'S');
  const truckCheck = await Review.open({ type: 'TruckCheck', jobOrDay: plainDates.toIso() });
  expect(await finishTaskIfComplete(truckCheck)).toBe(false);
  expect(await readTaskStatus()).toEqual(['S']);
  expect((await openTruckCheck()).rows.map(({ radesc }) => radesc)).toEqual(['Oil']);
});

test.each([
  ['completes the appointment if the office replies that there are none', {}, undefined, 'Y'],
  [
    'does not open, and completes nothing, if the office can’t be reached',
    { down: true, type: 'GetCode' },
    expect.stringContaining('have not arrived yet'),
    '',
  ],
])('a review whose questions are not on the device %s', async (_, fault, expectedMessage, ddcompleted) => {
  await device.send({ rpidnumber: JOB });
  const [{ tableID } = { tableID: 0 }] = await diary.get({ mid: '3001' });
  await diary.save({ tableID, ddcompleted: '' });
  current.removal = await readStoredJob(JOB);
  await setCurrentDiary(tableID);
  await device.simulateFault(fault);
  const visit = { throwIfEnded: (work: unknown) => work } as PageVisit;
  const opening = openReview({ submenu: 'DepotJobFinish', isJob: 'true', diary: 'true', ddid: '3001' });
  const beginning = opening.then((review) => new ReviewSession(review, visit, '').begin(false));
  expect(await beginning.catch(({ message }) => message)).toEqual(expectedMessage);
  expect(await diary.getByTid(tableID)).toMatchObject([{ ddcompleted }]);
});
