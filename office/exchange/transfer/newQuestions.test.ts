import { expect, test, vi } from 'vitest';
import { finishTaskIfComplete } from '#core/review/completion';
import { Review } from '#core/review/review';
import { receiveSettings } from '#core/user/receive';
import type { Visit } from '#core/view/pages/visit';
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

const openCheck = () => openReview({ submenu: 'TruckCheck' });

test('a task that gets another list during the day asks its questions, and is not done before they were answered', async () => {
  const vehicleCheck = (await device.officeRows('Code', { ccode: 'DailyVehicleStart' }))[0]!;
  const today = plainDates.toDefault();
  const statusOf = async () => (await remcost.get({ type: 'Menu', desc: 'Vehicle check' })).map((row) => row.rcstatus);
  await remcost.tasks();
  await device.editOfficeRows('Code', [
    { rowid: vehicleCheck.rowid!, cdefault: 'TruckCheck' },
    { ctype: 'Rating', cdefault: 'TruckCheck', ccode: 'TruckOil', cdesc: 'Oil', cex: 'radio', cprogram: 'Yes,No' },
  ]);

  await receiveSettings('JS', current.sync.password);
  await remcost.updateTask('DailyVehicleStart', today, 'S');
  expect(await finishTaskIfComplete(await Review.open({ type: 'TruckCheck', key: plainDates.toIso() }))).toBe(false);
  expect(await statusOf()).toEqual(['S']);
  expect((await openCheck()).rows.map(({ radesc }) => radesc)).toEqual(['Oil']);
});

test.each([
  ['ends the visit once the office has said that there are none', {}, undefined, 'Y'],
  [
    'ends nothing while the office may still have some',
    { down: true, type: 'GetCode' },
    expect.stringContaining('have not arrived yet'),
    '',
  ],
])('a list whose questions are not here %s', async (_, mischief, told, ddcompleted) => {
  await device.send({ rpidnumber: JOB });
  const [{ tableID } = { tableID: 0 }] = await diary.get({ mid: '3001' });
  await diary.save({ tableID, ddcompleted: '' });
  current.removal = await readStoredJob(JOB);
  await setCurrentDiary(tableID);
  await device.simulateFault(mischief);
  const visit = { throwIfEnded: (work: unknown) => work } as Visit;
  const opening = openReview({ submenu: 'DepotJobFinish', isJob: 'true', diary: 'true', ddid: '3001' });
  const begun = opening.then((review) => new ReviewSession(review, visit, '').begin(false));
  expect(await begun.catch(({ message }) => message)).toEqual(told);
  expect(await diary.getByTid(tableID)).toMatchObject([{ ddcompleted }]);
});
