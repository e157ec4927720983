import { expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { JOB, startWork, withSetting } from './testDevice';

const device = await startWork(JOB);

test('files go one by one, and a refused one ends the series', async () => {
  for (const name of ['a.jpg', 'b.jpg']) {
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: 'AAAA' });
  }
  bb.set('SyncingFiles', true);
  await device.misbehave({ type: 'File', error: '{"File":[]}' });
  expect(await sync.sendFile()).toBe(false);
  expect(await device.pending()).toHaveLength(2);
  expect(await sync.sendFile()).toBe(true);
  expect(await device.pending()).toEqual([]);
});

test('a device that must not send ends a series of files', async () => {
  await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  bb.set('SyncingFiles', true);
  await withSetting('BackgroundSyncMode', 'Receive', () => sync.sendFile());
  expect(await device.pending()).toHaveLength(1);
});

test('a photo goes with the number under which the office knows its item', async () => {
  const [line] = await database.q({ table: 'Remcost', conditions: [{ name: 'riid', op: 'neq' }], limit: 1 });
  const photo = { fitable: 'Remcost', fiitem: String(line!.tableID), fifilename: 'sofa.jpg', fidata: 'AAAA' };
  const [id] = await database.save('File', photo);
  expect(await sync.sendRemovalFile(true, id)).toBe(true);
  expect(await device.rows('File', { fifilename: 'sofa.jpg' })).toMatchObject([{ fimref: line!.riid }]);
  expect(await sync.sendRemovalFile(true, 9999)).toBe(false);
  expect(await sync.sendRemoval(true, JOB)).toBe(true);
});

test('a file that is sent at once and answered with an empty list of files was not taken', async () => {
  const [id] = await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  await device.misbehave({ error: '{"File":[]}' });
  expect(await sync.sendRemovalFile(true, id)).toBe(false);
});
