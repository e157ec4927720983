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

/*
 * A full download replaces all codes or all messages on the device. If changes are pending, they are sent with it, and
 * the office is first asked for the updates that they need. So the first reply is not the download.
 */

const device = await startDeviceWithJobs(JOB);

/** Before the pending change of this item is sent, the app requests the updates of its job. */
let changedItem = { tableID: 0, riid: '' };

beforeEach(async () => {
  await syncWorker('ChatSync_ALL', 'now');
  const [item] = await remcost.get({ rp: JOB, reminvent: 'Y' });
  changedItem = item!;
  await database.save('Remcost', { tableID: changedItem.tableID, rccomments: 'Scratched' });
});
afterEach(() => vi.restoreAllMocks());

const downloadCodes = () => {
  const credentials = { username: 'JS', password: 'practice' };
  return sync.sendRequest({ ...sync.wrapper('Codes'), ...credentials, silent: true });
};
const downloadMessages = () => syncWorker('ChatSync_ALL', 'now');

function addToNextReply(rowsByTable: Record<string, object[]>): void {
  const { post } = web;
  vi.spyOn(web, 'post').mockImplementationOnce(async (...args) => {
    const reply = await post(...args);
    return JSON.stringify({ ...(reply.startsWith('{') && JSON.parse(reply)), ...rowsByTable });
  });
}

test('a download of the codes also sends the pending changes, although it signs the user out', async () => {
  const stopListening = events.on('codesReplacing', () => void user.logout());
  expect(await downloadCodes()).toMatchObject({ outcome: 'done' });
  stopListening();
  expect(await device.officeRows('Reminvent', { riid: changedItem.riid, rccomments: 'Scratched' })).toHaveLength(1);
});

test('if a full download fails after the updates of a job have arrived, all codes and messages are still there', async () => {
  const countRows = async () => [
    await database.recordCount('Code'),
    getBufferList('Payemp').length,
    (await chat.get()).length,
  ];
  const countsBefore = await countRows();
  for (const download of [downloadCodes, downloadMessages]) {
    const [code] = await database.q({ table: 'Code', conditions: [{ name: 'ctype', op: 'eq', val: 'Payemp' }] });
    // The updates contain a single code. It must not replace all others.
    addToNextReply({ Code: [{ rowid: code!.rowid, ctype: code!.ctype, ccode: code!.ccode }] });
    vi.mocked(web.post).mockRejectedValueOnce(new Error('The network broke.'));
    await download();
    expect(await countRows()).toEqual(countsBefore);
  }
});

test('messages of a full download are not deleted again when the rest of a long reply is stored', async () => {
  const messageCount = (await chat.get()).length;
  await database.deleteData(true);
  // With so many items, the reply is stored in several batches.
  const items = Array.from({ length: 1500 }, (_, n) => ({ rpidnumber: JOB, rcinvent: 'Y', riid: `${900_000 + n}` }));
  addToNextReply({ Reminvent: items });
  await downloadMessages();
  expect([(await chat.get()).length, await database.recordCount('Remcost')]).toEqual([messageCount, 1500]);
});

test('a download of all messages sends the changes of a job, but the next run asks for the updates of the job again', async () => {
  await device.send();
  const { rsynctoken: tokenBefore } = await readStoredJob(JOB);
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await downloadMessages();
  // A full download ignores deletions, so the job isn't up to date afterwards.
  expect([await device.pendingChanges(), (await readStoredJob(JOB)).rsynctoken]).toEqual([[], tokenBefore]);
});

test('the user is notified of a new message once, even if it arrives before their own changes are sent', async () => {
  const onMessages = vi.fn();
  const stopListening = events.on('messagesReceived', onMessages);
  const [readMessage] = await chat.get({ folder: 'inbox' });
  await chat.save({ tableID: readMessage!.tableID, chread: 'Y' });
  const newMessage = { chfolder: 'inbox', chto: 'JS', chread: 'N', chsubject: 'Gate code' };
  await device.editOfficeRows('Chat', { ...newMessage, chuser: 'JS', mid: '990001' });
  await device.send();
  stopListening();
  expect([(await chat.get({ subject: 'Gate code' })).length, onMessages.mock.calls.length]).toEqual([1, 1]);
});
