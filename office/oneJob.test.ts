/*
 * Runs the app's sync code against the practice office and checks both ends: what the office has
 * stored, and what still waits on the device. One device serves all tests, so each starts with a
 * reset office and freshly loaded jobs. A test then queues rows in the device's database, may tell
 * the office to misbehave, and sends. The fault has to be set before the send that should meet it.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { setSetting } from '../scripts/core/session/codes';
import { sync } from '../scripts/core/sync/sync';
import { message } from '../scripts/core/view/message';
import { database } from '../scripts/database/database';
import { startDevice, type TestDevice } from './testDevice';

const JOB = 'R10234';
/**
 * The second job shows that sending `JOB` leaves the rows of other jobs in the queue.
 */
const OTHER = 'R10251';

let device: TestDevice;
beforeAll(async () => {
  device = await startDevice();
});
afterAll(() => device.close());

// The order matters: the reset also drops faults left by an earlier test, and the device is
// emptied before it requests the two jobs, so that no old rows remain.
beforeEach(async () => {
  await device.post('reset');
  await device.login('JS');
  await database.deleteData(true);
  for (const rpidnumber of [JOB, OTHER]) await device.send({ rpidnumber });
});

const addContact = (rpidnumber: string, ccname: string) => database.save('Custcon', { rpidnumber, ccname });
/**
 * Ignores contacts that the test didn't add, and keeps the order in which the office returns them.
 */
const namesOf = async (names: string[]) =>
  (await device.rows('Custcon')).map(({ ccname }) => ccname!).filter((name) => names.includes(name));

test('a screen sends its job alone, and goes on only when the office has it', async () => {
  await addContact(JOB, 'Hale');
  await addContact(OTHER, 'Ford');
  await device.misbehave({ error: 'FALSE The job is locked.' });
  await expect(sync.sendOneJob(JOB, () => 'reloaded')).rejects.toThrow('The job is locked.');
  expect(message.dialog()).toMatchObject({ title: 'Sync Error', text: 'The job is locked.' });
  message.back();
  // The fault applied to one request only, so the same row now gets through without being queued
  // again.
  expect(await sync.sendOneJob(JOB, () => 'reloaded')).toBe('reloaded');
  expect(await namesOf(['Hale', 'Ford'])).toEqual(['Hale']);
  expect(await device.pending()).toMatchObject([{ sfk: OTHER }]);
});

test.each([
  [{ down: true }, 'Sync Error', 'The office could not be reached.'],
  [{ page: true }, 'Sync Error', 'Something else answered in place of the office.'],
  [{ error: 'error: nothing came' }, 'No connection', 'There was no response from Brantlow.'],
  [{ status: 500 }, '', 'There was an error in the server response.'],
])('whoever sent a job hears once, in words he understands, that it failed: %o', async (mischief, title, text) => {
  await device.misbehave(mischief);
  await expect(sync.sendOneJob(JOB)).rejects.toThrow();
  expect(message.dialog()).toMatchObject({ title, text: expect.stringContaining(text) });
  message.back();
  // A second dialog for the same failure would still be open here.
  expect(message.isOpen()).toBe(false);
});

test('a large send goes in bursts, and says that more waits', async () => {
  setSetting('SyncBurstCount', '3');
  const names = ['One', 'Two', 'Three', 'Four', 'Five'];
  for (const name of names) await addContact(JOB, name);
  const sent: number[] = [];
  do {
    expect(await device.send()).toBe(true);
    sent.push(sync.getRecordsSynced());
  } while (sync.getVRepeatSync());
  // Five rows with a burst of three: the first pass sends 3 and asks for a repeat, the second
  // sends the remaining 2 and ends the loop.
  expect(sent).toEqual([3, 2]);
  expect(await namesOf(names)).toEqual(names);
});

test('the whole inventory is queued on demand, each line once', async () => {
  setSetting('CollapseSync', 'Yes');
  for (const _ of [1, 2]) await sync.prepareSyncInventory({ job: JOB, force: true, allInvent: true });
  const pending = await device.pending();
  // Without this check, an empty queue would also pass the comparison below.
  expect(pending.length).toBeGreaterThan(1);
  expect(new Set(pending.map(({ sid }) => sid)).size).toBe(pending.length);
});

test.each([
  ['TRUE', true],
  ['{"Chat":[{"mid":"1"}]}', true],
  ['FALSE', false],
  ['{"Tavu_Error":[{"Error":"Mailbox full"}]}', false],
  ['<html>Welcome</html>', false],
  ['{"error":"Please sign in to Hotel Seaview"}', false],
  ['', false],
])('rows sent at once are taken only when the office says "%s": %s', async (reply, isTaken) => {
  // The empty case can't be sent as an error text, so the connection is dropped instead.
  if (reply) await device.misbehave({ error: reply });
  else await device.misbehave({ down: true });
  expect(await sync.sendManual(true, { Chat: [{ chsubject: 'Hello' }], Nonsense: [{}] })).toBe(isTaken);
});

test('a photo goes with the number under which the office knows its item', async () => {
  // The line needs a `riid`, because the photo is linked by the device's own `tableID` and must
  // reach the office with the `riid` in `fimref`.
  const [line] = await database.q({ table: 'Remcost', conditions: [{ name: 'riid', op: 'neq' }], limit: 1 });
  const photo = { fitable: 'Remcost', fiitem: String(line!.tableID), fifilename: 'sofa.jpg', fidata: 'AAAA' };
  const [id] = await database.save('File', photo);
  expect(await sync.sendRemovalFile(true, id)).toBe(true);
  expect((await device.rows('File')).find(({ fifilename }) => fifilename === 'sofa.jpg')?.fimref).toBe(line!.riid);
  expect(await sync.sendRemovalFile(true, 9999)).toBe(false);
  expect(await sync.sendRemoval(true, JOB)).toBe(true);
});
