import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendBeforeSignOut } from '#core/sync/requests/sendBeforeSignOut';
import { type SyncRequest, sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { addChair, JOB, startDeviceWithJobs } from '../testDevice';

/*
 * The web service may crash because of a single change, for example if a text is too long for its column. It replies to
 * all other requests. The first time, nobody knows the reason, so the request is repeated. If it fails twice, the
 * change counts as refused.
 */

const device = await startDeviceWithJobs(JOB);
const onNotice = vi.fn();
const { fetch } = globalThis;
let failedRequests: string[] = [];

/**
 * The first rule that matches counts. Before it fails, the service stores everything except the items and files that
 * contain the text.
 */
function failOn(...rules: [text: RegExp, status: number][]): void {
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const requestText = await new Response(init?.body).text();
    const [searchText, status] = rules.find(([text]) => text.test(requestText)) ?? [];
    if (!searchText) return fetch(url, { ...init, body: requestText || undefined });
    const storedText = requestText.replace(/<(Reminvent|File)>.*?<\/\1>/gs, (row) => (searchText.test(row) ? '' : row));
    await fetch(url, { ...init, body: storedText });
    failedRequests.push(requestText);
    return new Response('Server Error in "/" Application.', { status });
  });
}

beforeEach(() => {
  failedRequests = [];
  onNotice.mockClear();
  return events.on('notice', onNotice);
});
afterEach(() => void vi.unstubAllGlobals());

const runRegularSync = () => syncWorker('ChatSync', 'now');
const readContactNames = async () =>
  (await device.officeRows('Custcon', { rpidnumber: JOB })).map(({ ccname }) => ccname);

test('if the service fails twice because of one item, all other changes are sent, and a notice names the item', async () => {
  const namesBefore = await readContactNames();
  const [contactId] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  const lampId = await addChair('u-lamp', { rcdesc: 'Lamp', rccomments: 'too long' });
  await addChair('u-chair');
  failOn([/too long/, 500]);
  expect(await runRegularSync()).toBe(false);
  expect([failedRequests.length, onNotice.mock.calls]).toEqual([1, []]);
  await database.save('Custcon', { tableID: contactId, ccname: 'Hale-Moreau' });
  // The service has already stored the contact, but its key was never received. So the first of these runs only sends
  // the contact again to get the key. In the second one, the service fails with the lamp once more.
  for (const _ of [1, 2]) expect(await runRegularSync()).toBe(true);
  const params = `${JOB}, Lamp: The office's server answered with error 500.`;
  expect(onNotice.mock.calls).toEqual([[expect.objectContaining({ title: 'Changes Not Sent', params })]]);

  // The lamp isn't sent again, even after another change of it. New changes of other items are sent.
  const failureCount = failedRequests.length;
  await database.save('Remcost', { tableID: lampId, rcroom: 'Attic' });
  await addChair('u-late');
  await runRegularSync();
  await runRegularSync();
  expect([failedRequests.length, onNotice.mock.calls.length]).toEqual([failureCount, 1]);
  expect(await readContactNames()).toEqual([...namesBefore, 'Hale-Moreau']);
  expect((await device.officeRows('Reminvent', { rcdesc: 'Chair' })).map(({ rcunique }) => rcunique)).toEqual(
    expect.arrayContaining(['u-chair', 'u-late']),
  );
  expect(new Set((await device.pendingChanges()).map(({ sid }) => sid))).toEqual(new Set([String(lampId)]));

  // When the user signs out, the lamp is sent once more, because the service may work again.
  vi.unstubAllGlobals();
  await sendBeforeSignOut();
  expect(await device.pendingChanges()).toEqual([]);
  expect(await device.officeRows('Reminvent', { rcunique: 'u-lamp' })).toMatchObject([{ rcroom: 'Attic' }]);
});

test('if the service fails twice because of one file, all others are sent, and a notice names the file', async () => {
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) {
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: name });
  }
  failOn([/a\.jpg/, 403]);
  bb.set('SyncingFiles', true);
  expect(await sync.sendFile()).toBe(false);
  for (const _ of [1, 2, 3]) {
    await runRegularSync();
    await vi.waitFor(() => expect(bb.get('SyncingFiles')).toBeFalsy());
  }
  expect(failedRequests).toHaveLength(2);
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'File' }]);
  const params = `${JOB} – a.jpg – The office's server answered with error 403.`;
  expect(onNotice.mock.calls).toEqual([[expect.objectContaining({ title: 'Files Not Sent', params })]]);
});

test('while the service fails with every request, no notice names a file as the reason', async () => {
  for (const name of ['a.jpg', 'b.jpg'])
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: name });
  failOn([/./, 500]);
  bb.set('SyncingFiles', true);
  for (const _ of [1, 2, 3]) expect(await sync.sendFile()).toBe(false);
  expect(onNotice).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
  await sync.sendFile();
  await vi.waitFor(async () => expect(await device.pendingChanges()).toEqual([]));
});

test.each<[string, () => Promise<unknown>, SyncRequest, number]>([
  [
    'an operation on objects, which must not be repeated',
    () => addChair('u-1'),
    { type: 'SetLocations', objects: [{ cnumber: '1' }], location: 'DOCK' },
    500,
  ],
  [
    'a new job, for which the user would be asked for another number',
    () => database.save('Removal', { rnumber: 'R500', rnum: 'R500', rlast: 'Typed' }),
    {},
    500,
  ],
  ['an item, and its status 503 says that the office is away', () => addChair('u-1'), {}, 503],
])('a failed request never counts as refused if it contains %s', async (_, enterChange, request, status) => {
  const onRefused = vi.fn();
  const stopListening = events.on('jobRefused', onRefused);
  await enterChange();
  failOn([/u-1|Typed/, status]);
  for (const __ of [1, 2, 3]) expect(await device.sendWithResult(request)).toMatchObject({ outcome: 'unanswered' });
  stopListening();
  expect(failedRequests).toHaveLength(3);
  expect(onRefused).not.toHaveBeenCalled();
});

test('if the changes are sent in parts and the connection is lost before the last part, the result is no success', async () => {
  await addChair('u-1', { rccomments: 'too long' });
  const [job] = await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: JOB }] });
  await database.save('Removal', { tableID: job!.tableID, rsmspecial: 'Mind the cat' });
  failOn([/too long/, 500], [/Mind the cat/, 503]);
  await runRegularSync();
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'unanswered' });
  expect(await device.pendingChanges()).not.toEqual([]);
});

test('while the service fails with every request, all changes stay pending, and are sent when it works again', async () => {
  await addChair('u-1');
  failOn([/./, 500]);
  for (const _ of [1, 2, 3]) expect(await runRegularSync()).toBe(false);
  vi.unstubAllGlobals();
  expect(await runRegularSync()).toBe(true);
  expect([await device.pendingChanges(), onNotice.mock.calls]).toEqual([[], []]);
});
