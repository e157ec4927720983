import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { web } from '#core/sync/wire/web';
import { user } from '#core/user/user';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { chat } from '#records/messages/chat';
import { getBufferList } from '#session/codes';
import { events } from '#session/events';
import { JOB, readStoredJob, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

/** A line whose change goes to the office only after the updates of its job. */
let line = { tableID: 0, riid: '' };

beforeEach(async () => {
  await syncWorker('ChatSync_ALL', 'now');
  const [first] = await remcost.get({ rp: JOB, reminvent: 'Y' });
  line = first!;
  await database.save('Remcost', { tableID: line.tableID, rccomments: 'Scratched' });
});
afterEach(() => vi.restoreAllMocks());

const refreshCodes = () => {
  const login = { username: 'JS', password: 'practice' };
  return sync.sendRequest({ ...sync.wrapper('Codes'), ...login, silent: true });
};

/** The first answer of the office says this as well. */
function addToFirst(news: Record<string, object[]>): void {
  const { post } = web;
  vi.spyOn(web, 'post').mockImplementationOnce(async (...args) => {
    const reply = await post(...args);
    return JSON.stringify({ ...(reply.startsWith('{') && JSON.parse(reply)), ...news });
  });
}

test('the codes are fetched anew while a change waits, which goes along though its user is signed out', async () => {
  const stop = events.on('codesReplacing', () => void user.logout());
  expect(await refreshCodes()).toMatchObject({ outcome: 'done' });
  stop();
  expect(await device.officeRows('Reminvent', { riid: line.riid, rccomments: 'Scratched' })).toHaveLength(1);
});

test('a download that breaks off after the updates of a job has replaced nothing', async () => {
  const count = async () => [
    await database.recordCount('Code'),
    getBufferList('Payemp').length,
    (await chat.get()).length,
  ];
  const before = await count();
  for (const fetchAnew of [refreshCodes, () => syncWorker('ChatSync_ALL', 'now')]) {
    const [code] = await database.q({ table: 'Code', conditions: [{ name: 'ctype', op: 'eq', val: 'Payemp' }] });
    addToFirst({ Code: [{ rowid: code!.rowid, ctype: code!.ctype, ccode: code!.ccode }] });
    vi.mocked(web.post).mockRejectedValueOnce(new Error('The network broke.'));
    await fetchAnew();
    expect(await count()).toEqual(before);
  }
});

test('messages that come with a long inventory stay when its last lines are stored', async () => {
  const before = (await chat.get()).length;
  await database.deleteData(true);
  const lines = Array.from({ length: 1500 }, (_, n) => ({ rpidnumber: JOB, rcinvent: 'Y', riid: `${900_000 + n}` }));
  addToFirst({ Reminvent: lines });
  await syncWorker('ChatSync_ALL', 'now');
  expect([(await chat.get()).length, await database.recordCount('Remcost')]).toEqual([before, 1500]);
});

test('a run that takes no deletions leaves the updates of its jobs for the next one', async () => {
  await device.send();
  const { rsynctoken } = await readStoredJob(JOB);
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await syncWorker('ChatSync_ALL', 'now');
  expect([await device.pendingChanges(), (await readStoredJob(JOB)).rsynctoken]).toEqual([[], rsynctoken]);
});

test('a new message that comes before a change is told as any other', async () => {
  const heard = vi.fn();
  const stop = events.on('messagesReceived', heard);
  const [own] = await chat.get({ folder: 'inbox' });
  await chat.save({ tableID: own!.tableID, chread: 'Y' });
  const letter = { chfolder: 'inbox', chto: 'JS', chread: 'N', chsubject: 'Gate code' };
  await device.editOfficeRows('Chat', { ...letter, chuser: 'JS', mid: '990001' });
  await device.send();
  stop();
  expect([(await chat.get({ subject: 'Gate code' })).length, heard.mock.calls.length]).toEqual([1, 1]);
});
