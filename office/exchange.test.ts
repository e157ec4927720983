/*
 * Tests the exchange of rows between the database on a device and the tables of an office. A test
 * changes rows on the device through `database`, or in the office through `device.edit`, lets
 * requests run, and then compares both sides and what is still pending. `device.misbehave` is
 * called before a request to make its answer fail or come late. All tests share one device, which
 * is reset, logged in and filled with one job before each of them.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { bb } from '../scripts/core/session/bb';
import { getBufferList, setSetting } from '../scripts/core/session/codes';
import { current } from '../scripts/core/session/current';
import { events } from '../scripts/core/session/events';
import { sync, syncWorker } from '../scripts/core/sync/sync';
import { dates } from '../scripts/core/values/dates';
import { database } from '../scripts/database/database';
import { startDevice, type TestDevice } from './testDevice';

const JOB = 'R10234';

let device: TestDevice;
beforeAll(async () => {
  device = await startDevice();
});
afterAll(() => device.close());

// The order matters: the login comes before the data is deleted, and the request for the job comes
// last because it fills the emptied database again. Checking its result here makes a failed
// download show up at once, not as a puzzling failure further down.
beforeEach(async () => {
  await device.post('reset');
  await device.login('JS');
  await database.deleteData(true);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
});

/**
 * Saves a new line on the device only and returns its local `tableID`; nothing is sent yet.
 * `rcunique` is the text by which the tests find the line in the office, as it has no `riid`
 * before an answer has come. `more` is spread last, so it can replace a default such as the job
 * number.
 */
const addChair = async (rcunique: string, more = {}) => {
  const line = { rpidnumber: JOB, rctype: 'Furniture', rcinvent: 'Y', rcdesc: 'Chair', rcunique, ...more };
  const [tableID] = await database.save('Remcost', line);
  return tableID!;
};
/**
 * Gives `undefined` for a line that is gone, which the tests of deletions rely on.
 */
const lineOf = async (tableID: number) =>
  (await database.q({ table: 'Remcost', conditions: [{ name: 'tableID', op: 'key', val: tableID }] }))[0];
/**
 * The `!` is for the types only. Without such a job the result is `undefined`, and the test with
 * the job number "0" expects just that.
 */
const jobOf = async (rnumber: string) =>
  (await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: rnumber }] }))[0]!;
/**
 * Looks at the rows of the office, not at those of the device. Inventory lines are in `Reminvent`
 * there, while the device keeps them in `Remcost`.
 */
const inOffice = async (table: string, column: string, value: string) =>
  (await device.rows(table)).filter((row) => row[column] === value);

describe('what was entered reaches the office once', () => {
  test.each([
    { lose: true },
    { cut: true },
    { page: true },
    { error: 'error: no response received from the web service.' },
    { error: 'FALSE The database is closed.' },
    { status: 500 },
    { down: true },
  ])('after %o', async (mischief) => {
    // Two kinds of change wait here: a new line that has no key of the office yet, and an edit of
    // a job that the office already knows. Hence the two pending records below.
    const id = await addChair('u-1');
    const { tableID } = await jobOf(JOB);
    await database.save('Removal', { tableID, rfadd1: '9 Quay' });
    await device.misbehave(mischief);
    expect(await device.send()).toBe(false);
    // A failed request has to leave both changes pending. If they were cleared now, the next
    // request would have nothing to send and the work would be lost.
    expect(await device.pending()).toHaveLength(2);

    expect(await device.send()).toBe(true);
    expect(await device.pending()).toEqual([]);
    // The same line may have reached the office in the failed attempt too, so `others` would hold
    // a second row made by the repetition. The comparison of `riid` then ties the line on the
    // device to the one row in the office.
    const [line, ...others] = await inOffice('Reminvent', 'rcunique', 'u-1');
    expect(others).toEqual([]);
    expect((await lineOf(id))?.riid).toBe(line?.riid);
    // `rlast` was not edited, so finding it here shows that the edit changed the row of the job
    // and did not replace it.
    expect(await inOffice('Removal', 'rfadd1', '9 Quay')).toMatchObject([{ rnumber: JOB, rlast: 'Hartmann' }]);
  });

  test('also when the lost answer came back as news in between', async () => {
    const id = await addChair('u-2');
    await device.misbehave({ lose: true });
    await device.send();
    // This request only receives, so the office's copy of the line can come in while the device
    // still counts its own line as unsent.
    await device.send({ rpidnumber: JOB, receiveOnly: true });
    await device.send();
    // The search goes by `rcunique`, and `toMatchObject` also compares the length of the array. A
    // second local row made from the news would therefore fail the test, as would a row with
    // another `tableID`.
    expect(
      await database.q({ table: 'Remcost', conditions: [{ name: 'rcunique', op: 'eq', val: 'u-2' }] }),
    ).toMatchObject([{ tableID: id }]);
    expect(await inOffice('Reminvent', 'rcunique', 'u-2')).toHaveLength(1);
  });

  test('what is edited or deleted while it is on its way follows with the next request', async () => {
    const [edited, deleted] = [await addChair('u-3'), await addChair('u-4')];
    // The answer is held back for 150 ms and the test waits for 100, so the edit and the deletion
    // fall between the sending and the answer.
    await device.misbehave({ slow: 150 });
    const sending = device.send();
    await wait(100);
    await database.save('Remcost', { tableID: edited, rcdesc: 'Armchair' });
    await database.del('Remcost', deleted);
    expect(await sending).toBe(true);
    // The answer must bring the key of the office without putting back "Chair", the description
    // that was sent before the edit.
    expect(await lineOf(edited)).toMatchObject({ rcdesc: 'Armchair', riid: expect.stringMatching(/\d/) });
    // The office has received this line although it is deleted on the device by now. The waiting
    // deletion needs the `riid` that only the answer brought, since that key names the row to
    // remove.
    const [line] = await inOffice('Reminvent', 'rcunique', 'u-4');
    const deletion = (await device.pending()).find(({ sstatus }) => sstatus === 'D');
    expect(JSON.parse(deletion!.sdata)).toMatchObject({ riid: line!.riid });

    await device.send();
    expect(await inOffice('Reminvent', 'rcunique', 'u-3')).toMatchObject([{ rcdesc: 'Armchair' }]);
    expect(await inOffice('Reminvent', 'rcunique', 'u-4')).toEqual([]);
    expect(await device.pending()).toEqual([]);
  });
});

describe('what the office sends', () => {
  test('leaves unsent edits alone, column by column', async () => {
    const { tableID } = await jobOf(JOB);
    // `rfadd1` is changed on both sides, `rtadd1` only in the office. The unsent value of the
    // device has to win for the first column, while the second takes the news.
    await database.save('Removal', { tableID, rfadd1: 'Ours' });
    await device.edit('Removal', { rnumber: JOB, rfadd1: 'Theirs', rtadd1: 'Theirs' });
    await device.send({ rpidnumber: JOB, receiveOnly: true });
    expect(await jobOf(JOB)).toMatchObject({ rfadd1: 'Ours', rtadd1: 'Theirs' });
    await device.send();
    expect(await inOffice('Removal', 'rnumber', JOB)).toMatchObject([{ rfadd1: 'Ours', rtadd1: 'Theirs' }]);
  });

  test('deletes what nobody has worked on, and keeps the rest', async () => {
    const lines = await database.q({ table: 'Remcost', conditions: [{ name: 'rcinvent', op: 'eq', val: 'Y' }] });
    // The cast takes it for granted that the job comes with at least two inventory lines.
    const [worked, idle] = lines as [(typeof lines)[0], (typeof lines)[0]];
    await database.save('Remcost', { tableID: worked.tableID, rcdesc: 'Our sofa' });
    // The office deletes both lines, but only the first has an unsent change on the device.
    await device.edit(
      'Reminvent',
      [worked, idle].map(({ riid }) => ({ riid, deleted: 'Y' })),
    );
    await device.send({ rpidnumber: JOB, receiveOnly: true });
    expect(await lineOf(worked.tableID)).toMatchObject({ rcdesc: 'Our sofa' });
    expect(await lineOf(idle.tableID)).toBeUndefined();
    await device.send();
    // The office had deleted this row, so the changed column alone would not be enough to restore
    // it. `rcroom` was never edited here, and its presence shows that the whole line went back,
    // under its old `riid`.
    expect(await inOffice('Reminvent', 'riid', worked.riid)).toMatchObject([
      { rcdesc: 'Our sofa', rcroom: worked.rcroom },
    ]);
  });
});

test('an entry of the diary that belongs to no job, in the words of the office "0", makes none', async () => {
  const work = { dddiary: 'O', dddateiso: dates.toIso(), ddassigned: 'JS' };
  await device.edit('Diary', { ...work, dddesc: 'Training', rpidnumber: '0' });
  await syncWorker('BackgroundSync', 'now');
  const conditions = [{ name: 'dddesc', op: 'eq', val: 'Training' }] as const;
  // The entry itself has to arrive; otherwise the missing job below would prove nothing.
  expect(await database.q({ table: 'Diary', conditions })).toHaveLength(1);
  expect(await jobOf('0')).toBeUndefined();
});

describe('a job made on the device', () => {
  test('goes whole, and all that belongs to it follows to its new number', async () => {
    const temporary = '999999';
    const [tableID] = await database.save('Removal', {
      rnumber: temporary,
      rnum: temporary,
      rlast: 'Moreau',
      rfadd1: '1 Pier',
    });
    // A second save before anything is sent. The office must get both addresses in one row, not
    // two jobs.
    await database.save('Removal', { tableID, rtadd1: '2 Pier' });
    const early = await addChair('u-5', { rpidnumber: temporary });
    const photo = { rpidnumber: temporary, fifilename: `${temporary}-1.jpg`, fidata: 'AAAA' };
    const [file] = await database.save('File', photo);
    // The test reads the new number from `current.removal` later on, so the answer has to reach
    // the open job as well as the database.
    current.removal = await jobOf(temporary);
    await device.misbehave({ slow: 150 });
    const sending = device.send();
    await wait(100);
    // Added while the job is on its way, so this line is saved under the temporary number after
    // the request was made. It has to be renumbered when the answer comes.
    const late = await addChair('u-6', { rpidnumber: temporary });
    expect(await sending).toBe(true);

    const number = current.removal.rnumber;
    expect(number).toMatch(/^R/);
    expect(await jobOf(number)).toMatchObject({ tableID, rlast: 'Moreau' });
    for (const id of [early, late]) expect(await lineOf(id)).toMatchObject({ rpidnumber: number });
    // The early line went along with the job and is no longer pending. The file waits for a
    // request with `fileSync`, and the late line missed the first request; both records must
    // already point to the new number, or the office would get them for a job it does not know.
    expect((await device.pending()).map(({ stable, sid, sfk }) => [stable, sid, sfk])).toEqual([
      ['File', String(file), number],
      ['Remcost', String(late), number],
    ]);
    await device.send();
    await device.send({ fileSync: true });
    expect(await inOffice('Removal', 'rlast', 'Moreau')).toMatchObject([
      { rnumber: number, rfadd1: '1 Pier', rtadd1: '2 Pier' },
    ]);
    expect(await inOffice('Reminvent', 'rpidnumber', number)).toHaveLength(2);
    // The file name began with the temporary number and must change with it: `999999-1.jpg` gets
    // the new number before `-1.jpg`.
    expect(await inOffice('File', 'fifilename', `${number}-1.jpg`)).toMatchObject([{ rpidnumber: number }]);
  });
});

describe('a request belongs to its user', () => {
  // With `false`, the second user logs in without a logout before, so the login alone has to cut
  // off the request that is under way.
  test.each([true, false])('a late reply is dropped, and his changes wait for him; logged out: %s', async (logsOut) => {
    await addChair('u-7');
    await device.misbehave({ slow: 150 });
    const sending = device.send({ rpidnumber: JOB });
    await wait(100);
    if (logsOut) device.logout();
    await device.login('KB');
    expect(await sending).toBe(false);
    // After this wait the 150 ms of the slow answer are over. A count of 0 then shows that the
    // late reply for JS was not written to the data of KB.
    await wait(100);
    expect(await database.recordCount('Removal')).toBe(0);
    await device.login('JS');
    // The line entered as JS was neither lost nor sent under the other name; it is pending again
    // once he is back.
    expect(await device.pending()).toHaveLength(1);
    expect(await device.send()).toBe(true);
    expect(await inOffice('Reminvent', 'rcunique', 'u-7')).toHaveLength(1);
  });

  test('cancelling ends a slow request at once, and each of those that wait gets its own answer', async () => {
    await device.misbehave({ slow: 5000 });
    const start = Date.now();
    // The second request is made while the first is still waiting for its answer, so cancelling
    // has to settle both promises. The limit of 1000 ms is far below the delay of 5000.
    const [slow, next] = [device.send(), device.send({ number: 'R1' })];
    await wait(50);
    await sync.syncCancel();
    expect(await Promise.all([slow, next])).toEqual([false, false]);
    expect(Date.now() - start).toBeLessThan(1000);
    // Two requests made together, one for a job that exists and one that fails. The results must
    // not be mixed up, and the message belongs to the one that failed.
    const [found, missing] = [device.send({ number: '10102' }), device.send({ number: 'R1' })];
    expect(await Promise.all([found, missing])).toEqual([true, false]);
    expect(sync.getErrorMessage()).toBe('FALSE Job R1 was not found.');
  });
});

describe('what goes on by itself', () => {
  const heard: string[] = [];
  const stops = (['messagesReceived', 'assignmentsChanged'] as const).map((name) =>
    events.on(name, () => heard.push(name)),
  );
  // Runs after the outer `beforeEach`, so what the login and the first download reported is
  // dropped as well. The array is emptied in place because the listeners keep pushing to the same
  // one.
  beforeEach(() => heard.splice(0));
  afterAll(() => {
    for (const stop of stops) stop();
  });

  const letter = { chfolder: 'inbox', chto: 'JS', chfrom: 'OFFICE', chsubject: 'Gate code' };

  test('new messages and new work are news once', async () => {
    // The first round takes in whatever messages are there already, so that only the letter added
    // below can be news.
    await syncWorker('ChatSync', 'now');
    heard.splice(0);
    await device.edit('Chat', { mid: '70001', ...letter });
    // Two rounds, but one event expected: the second round must not report the same letter again.
    for (const _ of [1, 2]) await syncWorker('ChatSync', 'now');
    expect(heard).toEqual(['messagesReceived']);

    const work = { dddiary: 'O', dddateiso: dates.toIso(), ddassigned: 'JS', rpidnumber: JOB };
    await device.edit('Diary', { ddid: '70002', ...work });
    for (const _ of [1, 2]) await syncWorker('BackgroundSync', 'now');
    // The work goes from JS to KB. Losing an assignment is a change for JS too, hence the second
    // `assignmentsChanged`.
    await device.edit('Diary', { ddid: '70002', ...work, ddassigned: 'KB' });
    await syncWorker('BackgroundSync', 'now');
    expect(heard).toEqual(['messagesReceived', 'assignmentsChanged', 'assignmentsChanged']);
  });

  test('a device that only sends learns the keys of what it sent, and nothing else', async () => {
    const mode = getBufferList('Setting').find(({ ccode }) => ccode === 'BackgroundSyncMode')!.cvalue;
    setSetting('BackgroundSyncMode', 'Send');
    const id = await addChair('u-8');
    await device.edit('Removal', { rnumber: JOB, rfadd1: 'Theirs' });
    await syncWorker('ChatSync', 'now');
    // Put back before the expectations, so that a failing one does not leave the changed mode to
    // the tests that follow.
    setSetting('BackgroundSyncMode', mode);
    expect(await lineOf(id)).toMatchObject({ riid: expect.stringMatching(/\d/) });
    // The address changed in the office must not come in, although the key of the new line in the
    // same exchange did.
    expect((await jobOf(JOB)).rfadd1).not.toBe('Theirs');
  });

  test('a job of which a screen fetched one line still hears all other news', async () => {
    const [line] = await database.q({ table: 'Remcost', conditions: [{ name: 'rcinvent', op: 'eq', val: 'Y' }] });
    const { rsynctoken } = await jobOf(JOB);
    const object = { ...line, groupId: null, intSort: null, rcdesc: 'Crate' };
    await sync.setManualSync(true);
    const request = { type: 'SaveObject', objects: [object], rpidnumber: JOB, silent: true };
    expect(await sync.get(sync.wrapper(request))).toBe(true);
    expect(sync.getSyncData()?.updates.Reminvent).toHaveLength(1);
    // The answer held one line only. If it changed the token of the job, a later request could
    // pass over other news that this answer did not contain.
    expect((await jobOf(JOB)).rsynctoken).toBe(rsynctoken);
  });
});

describe('the codes', () => {
  const refresh = () => sync.get({ ...sync.wrapper('Codes'), silent: true });

  test('stay as they are when none come', async () => {
    const count = await database.recordCount('Code');
    // An answer that is valid JSON but holds no codes has to count as a failure. If it were taken
    // as a full list, it would empty the table.
    await device.misbehave({ error: '{}' });
    expect(await refresh()).toBe(false);
    expect(await database.recordCount('Code')).toBe(count);
  });

  test('are replaced without the loss of a setting that was not sent yet', async () => {
    const row = getBufferList('Setting').find(({ ccode }) => ccode === 'UserVolume')!;
    await database.save('Code', { tableID: row.tableID, cvalue: 'Feet' });
    // The office does not send this row, so a full replacement has to remove it, while the setting
    // changed just above has to survive the same step.
    await database.save('Code', { ctype: 'Vehicle', ccode: 'old', rowid: 'old' }, { bypass: true });
    await sync.setManualSync(true);
    expect(await refresh()).toBe(true);
    const [setting] = await database.q({ table: 'Code', conditions: [{ name: 'ccode', op: 'eq', val: 'UserVolume' }] });
    // The same `tableID` shows that the row was kept, not added anew, and "Feet" that the value
    // from the office did not overwrite the unsent one.
    expect(setting).toMatchObject({ tableID: row.tableID, cvalue: 'Feet' });
    expect(await database.q({ table: 'Code', conditions: [{ name: 'rowid', op: 'eq', val: 'old' }] })).toEqual([]);
  });
});

test('files go one by one, and a refused one ends the series', async () => {
  for (const name of ['a.jpg', 'b.jpg']) {
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: 'AAAA' });
  }
  bb.set('SyncingFiles', true);
  // An empty list of files does not confirm the file that was sent, so it counts as a refusal.
  await device.misbehave({ type: 'File', error: '{"File":[]}' });
  expect(await sync.sendFile()).toBe(false);
  // Both files are still waiting: the first was refused, and the second must not have gone after
  // it. The next call meets a normal answer and sends the two.
  expect(await device.pending()).toHaveLength(2);
  expect(await sync.sendFile()).toBe(true);
  expect(await device.pending()).toEqual([]);
});

test('neither the log nor the events tell a password or what was sent', async () => {
  const lines: string[] = [];
  database.setLogFunction((line) => lines.push(line));
  await addChair('u-9', { rcdesc: 'Secret safe' });
  // Three ways to fail, since each may write something else to the log.
  for (const mischief of [{ down: true }, { status: 500 }, { cut: true }]) {
    await device.misbehave(mischief);
    await device.send();
  }
  database.setLogFunction();
  const told = JSON.stringify([lines, await database.q({ table: 'Event' })]);
  // Without this check the test would also pass if nothing had been logged at all.
  expect(told).toContain('Sync failed');
  for (const secret of ['practice', 'Secret safe', 'b=']) expect(told).not.toContain(secret);
});
