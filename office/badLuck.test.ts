/*
 * Runs the device's own sync and database code against a test office and lets things go wrong
 * between them: lost, slow or failing answers, deletions at a bad moment, and restricted sync
 * modes. Every test starts from a reset office and a device that has just fetched one job. Most
 * then make a change, disturb a request through misbehave, sync again, and compare what the device
 * holds with what the office holds. The tests share the device, the current records and the
 * settings, so they depend on the setup before each.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { bb } from '../scripts/core/session/bb';
import { getSetting, setSetting } from '../scripts/core/session/codes';
import { current } from '../scripts/core/session/current';
import { sync, syncWorker } from '../scripts/core/sync/sync';
import { database } from '../scripts/database/database';
import { remcost } from '../scripts/database/records/remcost';
import { removal } from '../scripts/database/records/removal';
import { startDevice, type TestDevice } from './testDevice';

const JOB = 'R10234';

let device: TestDevice;
beforeAll(async () => {
  device = await startDevice();
});
afterAll(() => device.close());

// The order counts: the sync at the end needs the signed-in user and must fill an emptied
// database. Its result is checked, so that a failed setup does not look like a fault of the test.
beforeEach(async () => {
  await device.post('reset');
  await device.login('JS');
  await database.deleteData(true);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
});

/**
 * Gives back the key the device assigned. The rcunique travels with the line, so a test can find
 * the same line on the device and in the office.
 */
const addChair = async (rcunique: string) => {
  const line = { rpidnumber: JOB, rctype: 'Furniture', rcinvent: 'Y', rcdesc: 'Chair', rcunique };
  return (await database.save('Remcost', line))[0]!;
};
const linesOf = async (rcunique: string) => (await remcost.getByRp(JOB)).filter((line) => line.rcunique === rcunique);
const inOffice = async (rcunique: string) =>
  (await device.rows('Reminvent')).filter((line) => line.rcunique === rcunique);
/**
 * The setting outlives a test, so the old mode is put back once the work is done.
 */
const withMode = async (mode: string, work: () => Promise<unknown>) => {
  const before = getSetting('BackgroundSyncMode').value;
  setSetting('BackgroundSyncMode', mode);
  await work();
  setSetting('BackgroundSyncMode', before);
};

test('a line whose answer was lost comes back as itself, and once deleted it stays away', async () => {
  const [kept, deleted] = [await addChair('u-1'), await addChair('u-2')];
  // The office has both lines after this send, but the device does not learn their keys.
  await device.misbehave({ lose: true });
  await device.send();
  await database.del('Remcost', deleted);
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  // The first line must keep its tableID and gain a riid. A new tableID would mean that it was
  // added a second time instead of being recognised.
  expect((await linesOf('u-1')).map(({ tableID, riid }) => [tableID, !!riid])).toEqual([[kept, true]]);
  expect(await linesOf('u-2')).toEqual([]);
  // The deletion reaches the office only now, because the sync before it was receive-only.
  await device.send();
  expect(await inOffice('u-1')).toHaveLength(1);
  expect(await inOffice('u-2')).toEqual([]);
});

test('a row without a mark of its own is there once too, whatever is done to it while its answer is missing', async () => {
  // The mobile number stays the same through all edits, so it finds the contact, and any double of
  // it, on both sides.
  const contacts = async () =>
    (await database.q({ table: 'Custcon' })).filter(({ ccmobile }) => ccmobile === '07700 900999');
  const [tableID] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour', ccmobile: '07700 900999' });
  await device.misbehave({ lose: true });
  await device.send();
  await database.save('Custcon', { tableID, ccname: 'Moreau', ccemail: 'moreau@example.com' });
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  expect(await contacts()).toMatchObject([{ tableID, ccname: 'Moreau' }]);
  // Two rounds are needed: after the first one getVRepeatSync still asks for another, after the
  // second it does not.
  for (const isLast of [false, true]) {
    expect(await device.send()).toBe(true);
    expect(sync.getVRepeatSync()).toBe(!isLast);
  }
  expect(await device.pending()).toEqual([]);
  const stored = (await device.rows('Custcon')).filter(({ ccmobile }) => ccmobile === '07700 900999');
  // The lists must have the same length to match, so this also fails when the office has the
  // contact twice.
  expect(stored).toMatchObject([{ ccname: 'Moreau', ccemail: 'moreau@example.com' }]);
});

test('a line made and deleted on one device takes nothing from another one of the same user', async () => {
  const other = device.device('JS');
  // This is the key the device is expected to give its next line. If u-3 got 7, then u-4 on the
  // other device and u-5 on this one both have 8, and a deletion matched by that number alone
  // would take the lamp.
  const tableID = (await addChair('u-3')) + 1;
  await other.sync([], { Inventory: [{ tableID, rpidnumber: JOB, rcinvent: 'Y', rcdesc: 'Lamp', rcunique: 'u-4' }] });
  expect(await database.del('Remcost', await addChair('u-5'))).toBe(1);
  await device.send();
  expect(await inOffice('u-4')).toHaveLength(1);
});

test('deleted lines do not come back with the news of their job', async () => {
  const [line, ...others] = await remcost.getByRp(JOB);
  await database.del('Remcost', line!.tableID);
  // The office has not heard of the deletion yet, so its news may still contain the line.
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  expect((await remcost.getByRp(JOB)).map(({ tableID }) => tableID)).toEqual(others.map(({ tableID }) => tableID));
});

test('a message sent at once stands in its folder once, also after all messages were fetched anew', async () => {
  const letter = { chfolder: 'sent', chfrom: 'JS', chto: 'KB', chsubject: 'Gate code', guid: 'g-1' };
  await database.save('Chat', letter, { bypass: true });
  expect(await sync.sendManual(true, { Chat: [letter] })).toBe(true);
  // This fetches all messages, among them the one just sent. It has to be matched with the row
  // saved above and not added beside it.
  await syncWorker('ChatSync_ALL', 'now');
  const [sent, ...others] = await database.q({
    table: 'Chat',
    conditions: [{ name: 'chsubject', op: 'eq', val: 'Gate code' }],
  });
  expect([sent?.mid, others]).toEqual([expect.stringMatching(/\d/), []]);
});

test('an answer takes nothing away from lines that share a blank key', async () => {
  await database.save('Remcost', [{ rpidnumber: JOB, rcid: '0', rcdesc: 'Labour' }], { bypass: true });
  const tableID = await addChair('u-6');
  const count = await database.recordCount('Remcost');
  // The answer names the chair's tableID together with rcid "0", which the Labour line has as
  // well. If rows were matched by that key, a line would be lost and the count would drop.
  await device.misbehave({ error: JSON.stringify({ Reminvent: [{ tableID, riid: '80001', rcid: '0' }] }) });
  expect(await device.send()).toBe(true);
  expect(await database.recordCount('Remcost')).toBe(count);
});

test('a device that only sends will ask for the news of its jobs once it may receive', async () => {
  const before = (await removal.getByRp(JOB))[0]!.rsynctoken;
  await addChair('u-7');
  await withMode('Send', () => syncWorker('ChatSync', 'now'));
  expect(await inOffice('u-7')).toHaveLength(1);
  // The token marks how far the news of the job was received. Had it moved on during a sync that
  // only sends, the news in between would never be asked for.
  expect((await removal.getByRp(JOB))[0]!.rsynctoken).toBe(before);
});

test('a job taken off the device stays away when the office answers about the changes it left behind', async () => {
  await removal.deleteJob(JOB);
  // This change belongs to a job that is already gone from the device, so the answer to it is what
  // could bring the job back.
  await database.save('Claimentity', { rpidnumber: JOB });
  expect(await device.send()).toBe(true);
  expect(await device.pending()).toEqual([]);
  expect(await removal.getByRp(JOB)).toEqual([]);
});

test('a job taken off the device while the office tells what is new about it does not come back in part', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour' });
  await device.edit('Custcon', { ccid: '40001', ccname: 'Moreau' });
  await device.edit('Chat', { chto: 'JS', rpidnumber: JOB });
  await device.misbehave({ slow: 150 });
  const sending = syncWorker('ChatSync', 'now');
  // The deletion has to fall between request and answer: with an answer delayed by 150 ms, a wait
  // of 100 ms lands in that gap. Either number can change only if the wait stays the shorter one.
  await wait(100);
  await removal.deleteJob(JOB);
  expect(await sending).toBe(true);
  expect(await removal.getByRp(JOB)).toEqual([]);
  expect(await database.recordCount('Custcon')).toBe(0);
});

test('a device that must not send ends a series of files', async () => {
  await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  // Set by hand, as if a series were under way. sendFile must then come to an end with the file
  // still waiting to be sent.
  bb.set('SyncingFiles', true);
  await withMode('Receive', () => sync.sendFile());
  expect(await device.pending()).toHaveLength(1);
});

test('a screen opened before a job got its number goes on with the same job', async () => {
  const first = '999999';
  const [tableID] = await database.save('Removal', { rnumber: first, rnum: first, rlast: 'Moreau' });
  const [entry] = await database.save('Diary', { rpidnumber: first, dddesc: 'Survey' });
  const [item] = await database.save('Custcon', { rpidnumber: first, ccname: 'Moreau' });
  const [job] = await removal.getByRp(first);
  const [contact] = await database.q({ table: 'Custcon', conditions: [{ name: 'tableID', op: 'key', val: item }] });
  // These stand for the open screen. The sync must renew them along with the stored rows, or the
  // screen would go on with the number 999999.
  current.removal = job!;
  current.diary = (await database.q({ table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry }] }))[0]!;
  await syncWorker('ChatSync', 'now');

  const number = current.removal.rnumber;
  expect(number).toMatch(/^R/);
  expect(current.diary).toMatchObject({ tableID: entry, rpidnumber: number });
  // Both contact and job were read before the sync and still carry the first number. Saving them
  // must reach the renumbered rows and leave the new number in place.
  await database.save('Custcon', { ...contact, ccname: 'Moreau-Blanc' });
  await database.save('Removal', { ...job, rtadd1: '2 Pier' });
  const answered = { ccid: expect.stringMatching(/\d/), rpidnumber: number, ccname: 'Moreau-Blanc' };
  // Asking by the first number must still lead to the rows, which now bear the new one.
  expect(
    await database.q({ table: 'Custcon', conditions: [{ name: 'rpidnumber', op: 'key', val: first }] }),
  ).toMatchObject([answered]);
  expect(await removal.getByRp(first)).toMatchObject([{ tableID, rnumber: number, rnum: number.slice(1) }]);
  expect((await removal.getNewJobs()).map(({ rnum }) => rnum)).toEqual([first]);
  expect(await device.send({ rp: first })).toBe(true);
  expect(await device.pending()).toEqual([]);
});

test('what the office changed in the current job shows, and no form brings the old text back', async () => {
  current.removal = (await removal.getByRp(JOB))[0]!;
  await device.edit('Removal', { rnumber: JOB, rlast: 'Hartmann-Vogel' });
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  // The current record is checked, not the stored row, because a form takes its text from there.
  expect(current.removal.rlast).toBe('Hartmann-Vogel');
});

test('a user who goes back to the default settings is still signed in', async () => {
  // A copy, since the sync may change the object itself and the comparison would then prove
  // nothing.
  const login = { ...current.sync };
  const request = sync.wrapper({ loginSync: true, resetDefaults: true, silent: true });
  expect(await sync.get(request)).toBe(true);
  expect(current.sync).toEqual(login);
  expect(await device.send()).toBe(true);
});

test('an action that begins while the last one is being closed has an id of its own', async () => {
  await device.send();
  // Not awaited, so that the next action begins while this one is still being closed.
  const closing = sync.finaliseSync();
  await sync.setManualSync(true);
  expect(await closing).toBe(true);
  await device.misbehave({ down: true, times: 2 });
  // The office fails twice and then answers. The two failures show that the second action had
  // something of its own to close, and the third try closes it.
  for (const isClosed of [false, false, true]) expect(await sync.finaliseSync()).toBe(isClosed);
});
