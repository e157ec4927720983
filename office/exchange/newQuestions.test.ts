import { expect, test, vi } from 'vitest';
import { confirmComplete } from '#core/review/completion';
import { Review } from '#core/review/review';
import { sync } from '#core/sync/sync';
import { receiveSettings } from '#core/user/receive';
import { openReview } from '#forms/reviews/opening';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { dates } from '#values/time/dates';
import { startWork } from './testDevice';

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => undefined }));

const device = await startWork();

const openCheck = () => openReview({ submenu: 'TruckCheck' });

test('a task that gets another list during the day asks its questions, and is not done before they were answered', async () => {
  const vehicleCheck = (await device.rows('Code', { ccode: 'DailyVehicleStart' }))[0]!;
  const today = dates.toDefault();
  const statusOf = async () => (await remcost.get({ type: 'Menu', desc: 'Vehicle check' })).map((row) => row.rcstatus);
  await remcost.tasks();
  await device.edit('Code', [
    { rowid: vehicleCheck.rowid!, cdefault: 'TruckCheck' },
    { ctype: 'Rating', cdefault: 'TruckCheck', ccode: 'TruckOil', cdesc: 'Oil', cex: 'radio', cprogram: 'Yes,No' },
  ]);

  await receiveSettings('JS', current.sync.password);
  await remcost.updateTask('DailyVehicleStart', today, 'S');
  await expect(openCheck()).rejects.toThrow('have not arrived yet');
  expect(await confirmComplete(await Review.open({ type: 'TruckCheck', key: dates.toIso() }))).toBe(false);
  expect(await statusOf()).toEqual(['S']);

  for (const kind of ['Rating Type', 'Rating']) await sync.syncCode(kind);
  expect((await openCheck()).rows.map(({ radesc }) => radesc)).toEqual(['Oil']);
});
