import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { newEntryKey } from '#database/reading/entryKeys';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';
import { events } from '#session/events';
import { addChair, JOB, jobOf, lineOf, renameJob, startWork } from './testDevice';

const device = await startWork(JOB);
const NUMBER = 'R20001';

const pieceOf = async (rcdesc: string) => {
  const [line] = await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: rcdesc }] });
  return line!;
};

const refresh = () => sync.ask({ silent: true, start: 'now', end: 'now' }, 'alone');

test.each([
  ['is sent before this device has heard of it', true, () => {}],
  ['is sent after that', true, refresh],
  ['is no more than a new piece', false, () => {}],
])('what waits in a job that gets another number goes there, when it %s', async (_, hasEdits, hear) => {
  const told = vi.fn();
  const stop = events.on('notice', told);
  const { tableID, riid } = await pieceOf('Dishwasher');
  const job = await jobOf(JOB);
  if (hasEdits) {
    await database.save('Remcost', { tableID, rccomments: 'Leaks' });
    await database.save('Removal', { tableID: job.tableID, rfcomment: 'Gate 4' });
  }
  const lamp = await addChair('u-lamp');
  await database.save('Diary', { ddid: newEntryKey(), rpidnumber: JOB, dddesc: 'Second trip' });
  // One that the office has struck off before is no other customer's.
  await device.edit('Reminvent', { riid: (await pieceOf('Armchair')).riid, deleted: 'Y' });
  await renameJob(device, NUMBER);
  await hear();
  expect(await device.send()).toBe(true);
  expect(await device.send()).toBe(true);
  stop();
  expect(told).not.toHaveBeenCalled();
  expect(await jobOf(NUMBER)).toMatchObject({ tableID: job.tableID, rfcomment: hasEdits ? 'Gate 4' : '' });
  expect(await lineOf(lamp)).toMatchObject({ rpidnumber: NUMBER });
  expect(await device.rows('Reminvent', { rpidnumber: JOB })).toEqual([]);
  expect(await device.rows('Reminvent', { rcunique: 'u-lamp' })).toMatchObject([{ rpidnumber: NUMBER }]);
  expect(await device.rows('Diary', { dddesc: 'Second trip' })).toMatchObject([{ rpidnumber: NUMBER }]);
  if (hasEdits) expect(await device.rows('Reminvent', { riid })).toMatchObject([{ rccomments: 'Leaks' }]);
  expect(await device.pending()).toEqual([]);
});

test('a job that is open goes on under its new number, also when nothing waits in it', async () => {
  const told = vi.fn();
  const stop = events.on('notice', told);
  await setCurrentRemoval(JOB);
  const { tableID } = current.removal;
  await renameJob(device, NUMBER);
  await refresh();
  stop();
  expect([current.removal, told.mock.calls]).toMatchObject([{ tableID, rnumber: NUMBER }, []]);
});

test('what waits in a deleted job goes to no other customer who gets its visit', async () => {
  const lamp = await addChair('u-lamp');
  const { tableID } = await pieceOf('Dishwasher');
  await database.save('Remcost', { tableID, rccomments: 'Leaks' });
  await renameJob(device, NUMBER, ['Diary']);
  await device.send();
  expect(await lineOf(lamp)).toMatchObject({ rpidnumber: JOB });
  expect(await device.rows('Reminvent', { rpidnumber: NUMBER })).toEqual([]);
});

test.each([
  ['its customer', {}, NUMBER],
  ['another one', { rlast: 'Nilsson' }, JOB],
])('a lead of which the office has no more than the visit goes on under the number of %s', async (_, other, number) => {
  for (const [table, key] of [
    ['Reminvent', 'riid'],
    ['Custcon', 'ccid'],
  ] as const)
    for (const row of await device.rows(table, { rpidnumber: JOB }))
      await device.edit(table, { [key]: row[key]!, deleted: 'Y' });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const lamp = await addChair('u-lamp');
  await renameJob(device, NUMBER, ['Diary']);
  await device.edit('Removal', { rnumber: NUMBER, ...other });
  await device.send();
  expect(await lineOf(lamp)).toMatchObject({ rpidnumber: number });
});
