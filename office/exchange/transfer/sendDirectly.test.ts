import { expect, test } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { removal } from '#records/jobs/removal';
import { JOB, startDeviceWithJobs, withSetting } from '../testDevice';

const OTHER = 'R10251';

const device = await startDeviceWithJobs(JOB, OTHER);

test('a screen sends its job alone, and goes on only when the office has it', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await database.save('Custcon', { rpidnumber: OTHER, ccname: 'Ford' });
  await device.simulateFault({ error: 'FALSE The job is locked.' });
  await expect(sync.sendOneJob(JOB, () => 'reloaded')).rejects.toThrow('The job is locked.');
  expect(message.currentDialog()).toMatchObject({ title: 'Sync Error', text: `${JOB}, Contacts: The job is locked.` });
  message.back();
  expect(await sync.sendOneJob(JOB, () => 'reloaded')).toBe('reloaded');
  expect(await device.officeRows('Custcon', { ccname: 'Hale' })).toHaveLength(1);
  expect(await device.officeRows('Custcon', { ccname: 'Ford' })).toEqual([]);
  expect(await device.pendingChanges()).toMatchObject([{ sfk: OTHER }]);
});

test.each([
  [{ down: true }, 'Sync Error', 'The office could not be reached.'],
  [{ page: true }, 'Sync Error', 'Something else answered in place of the office.'],
  [{ error: 'error: nothing came' }, 'No connection', 'There was no response from Brantlow.'],
  [{ status: 500 }, '', 'There was an error in the server response.'],
])('whoever sent a job hears once, in words he understands, that it failed: %o', async (mischief, title, text) => {
  await device.simulateFault(mischief);
  await expect(sync.sendOneJob(JOB)).rejects.toThrow();
  expect(message.currentDialog()).toMatchObject({ title, text: expect.stringContaining(text) });
  message.back();
  expect(message.isOpen()).toBe(false);
});

test('the whole inventory is queued on demand, each line once', async () => {
  await withSetting('CollapseSync', 'Yes', async () => {
    for (const _ of [1, 2]) await sync.prepareSyncInventory({ job: JOB, force: true, allInvent: true });
  });
  const pending = await device.pendingChanges();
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
  if (reply) await device.simulateFault({ error: reply });
  else await device.simulateFault({ down: true });
  expect(await sync.sendManual(true, { Chat: [{ chsubject: 'Hello' }], Nonsense: [{}] })).toBe(isTaken);
});

test('a message sent at once stands in its folder once, also after all messages were fetched anew', async () => {
  const letter = { chfolder: 'sent', chfrom: 'JS', chto: 'KB', chsubject: 'Gate code', guid: 'g-1' };
  await database.save('Chat', letter, { bypass: true });
  expect(await sync.sendManual(true, { Chat: [letter] })).toBe(true);
  await syncWorker('ChatSync_ALL', 'now');
  const [sent, ...others] = await database.q({
    table: 'Chat',
    conditions: [{ name: 'chsubject', op: 'eq', val: 'Gate code' }],
  });
  expect([sent?.mid, others]).toEqual([expect.stringMatching(/\d/), []]);
});

test('a job sent whole leaves the office with the same items under the same names', async () => {
  const keysOf = async (table: string) => (await device.officeRows(table, { rpidnumber: JOB })).map(({ rcid }) => rcid);
  const before = [await keysOf('Reminvent'), await keysOf('Remcost')];
  expect(await sync.sendRemoval(true, JOB)).toBe(true);
  expect([await keysOf('Reminvent'), await keysOf('Remcost')]).toEqual(before);
});

test('what is new in a job sent whole is there once, also when it is edited before the next send', async () => {
  const [job] = await removal.save({ rnumber: '999999', rlast: 'Moreau' });
  const [contact] = await database.save('Custcon', {
    rpidnumber: '999999',
    ccname: 'Neighbour',
    ccmobile: '07700 900999',
  });
  await withSetting('SyncBurstCount', '1', async () => expect(await sync.sendRemoval(true, '999999')).toBe(true));
  await database.save('Removal', { tableID: job, rfadd1: '9 Quay' });
  await database.save('Custcon', { tableID: contact, ccname: 'Hale' });
  expect(await device.send()).toBe(true);
  const [{ rnumber } = {}, ...others] = await device.officeRows('Removal', { rlast: 'Moreau' });
  expect(others).toEqual([]);
  expect(await device.officeRows('Custcon', { ccmobile: '07700 900999' })).toMatchObject([
    { rpidnumber: rnumber, ccname: 'Hale' },
  ]);
});
