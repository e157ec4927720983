import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendBeforeSignOut } from '#core/sync/requests/sendBeforeSignOut';
import { type SyncRequest, sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { addChair, JOB, startDeviceWithJobs } from '../testDevice';

/* A service that fails on one message, and answers all others. What it can take in of that message, it has stored before. */

const device = await startDeviceWithJobs(JOB);
const told = vi.fn();
const { fetch } = globalThis;
/** The messages on which it has failed. */
let failed: string[] = [];

/** Of these words, each with the status that it answers, the first count. */
function failOn(...rules: [words: RegExp, status: number][]): void {
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const text = await new Response(init?.body).text();
    const [words, status] = rules.find(([about]) => about.test(text)) ?? [];
    if (!words) return fetch(url, { ...init, body: text || undefined });
    const stored = text.replace(/<(Reminvent|File)>.*?<\/\1>/gs, (row) => (words.test(row) ? '' : row));
    await fetch(url, { ...init, body: stored });
    failed.push(text);
    return new Response('Server Error in "/" Application.', { status });
  });
}

beforeEach(() => {
  failed = [];
  told.mockClear();
  return events.on('notice', told);
});
afterEach(() => void vi.unstubAllGlobals());

const run = () => syncWorker('ChatSync', 'now');
const contacts = async () => (await device.officeRows('Custcon', { rpidnumber: JOB })).map(({ ccname }) => ccname);

test('the second time all else goes, and what it fails on is named, rests with all that is done to it, and stands once', async () => {
  const before = await contacts();
  const [contact] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  const lamp = await addChair('u-lamp', { rcdesc: 'Lamp', rccomments: 'too long' });
  await addChair('u-chair');
  failOn([/too long/, 500]);
  expect(await run()).toBe(false);
  expect([failed.length, told.mock.calls]).toEqual([1, []]);
  await database.save('Custcon', { tableID: contact, ccname: 'Hale-Moreau' });
  // The contact has no mark, and gets its key before the pieces are looked for.
  for (const __ of [1, 2]) expect(await run()).toBe(true);
  const params = `${JOB}, Lamp: The office's server answered with error 500.`;
  expect(told.mock.calls).toEqual([[expect.objectContaining({ title: 'Changes Not Sent', params })]]);
  const rests = failed.length;
  await database.save('Remcost', { tableID: lamp, rcroom: 'Attic' });
  await addChair('u-late');
  await run();
  await run();
  expect([failed.length, told.mock.calls.length]).toEqual([rests, 1]);
  expect(await contacts()).toEqual([...before, 'Hale-Moreau']);
  expect((await device.officeRows('Reminvent', { rcdesc: 'Chair' })).map(({ rcunique }) => rcunique)).toEqual(
    expect.arrayContaining(['u-chair', 'u-late']),
  );
  expect(new Set((await device.pendingChanges()).map(({ sid }) => sid))).toEqual(new Set([String(lamp)]));
  // It may have been the service that was ill, and not the message.
  vi.unstubAllGlobals();
  await sendBeforeSignOut();
  expect(await device.pendingChanges()).toEqual([]);
  expect(await device.officeRows('Reminvent', { rcunique: 'u-lamp' })).toMatchObject([{ rcroom: 'Attic' }]);
});

test('a file on which it fails goes behind the others, and not again with each regular run', async () => {
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) {
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: name });
  }
  failOn([/a\.jpg/, 403]);
  bb.set('SyncingFiles', true);
  expect(await sync.sendFile()).toBe(false);
  for (const __ of [1, 2, 3]) {
    await run();
    await vi.waitFor(() => expect(bb.get('SyncingFiles')).toBeFalsy());
  }
  expect(failed).toHaveLength(2);
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'File' }]);
  const params = `${JOB} – a.jpg – The office's server answered with error 403.`;
  expect(told.mock.calls).toEqual([[expect.objectContaining({ title: 'Files Not Sent', params })]]);
});

test('no file is named while the service fails on everything', async () => {
  for (const name of ['a.jpg', 'b.jpg'])
    await database.save('File', { rpidnumber: JOB, fifilename: name, fidata: name });
  failOn([/./, 500]);
  bb.set('SyncingFiles', true);
  for (const __ of [1, 2, 3]) expect(await sync.sendFile()).toBe(false);
  expect(told).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
  await sync.sendFile();
  await vi.waitFor(async () => expect(await device.pendingChanges()).toEqual([]));
});

test.each<[string, () => Promise<unknown>, SyncRequest, number]>([
  [
    'an operation on objects is not done again',
    () => addChair('u-1'),
    { type: 'SetLocations', objects: [{ cnumber: '1' }], location: 'DOCK' },
    500,
  ],
  [
    'nobody is asked for another number of a new job',
    () => database.save('Removal', { rnumber: 'R500', rnum: 'R500', rlast: 'Typed' }),
    {},
    500,
  ],
  ['a gateway whose office is away is asked again', () => addChair('u-1'), {}, 503],
])('%s by itself', async (_, change, request, status) => {
  const refused = vi.fn();
  const stop = events.on('jobRefused', refused);
  await change();
  failOn([/u-1|Typed/, status]);
  for (const __ of [1, 2, 3]) expect(await device.sendWithResult(request)).toMatchObject({ outcome: 'unanswered' });
  stop();
  expect(failed).toHaveLength(3);
  expect(refused).not.toHaveBeenCalled();
});

test('who sends hears that something waits when the connection breaks before the last part', async () => {
  await addChair('u-1', { rccomments: 'too long' });
  const [job] = await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: JOB }] });
  await database.save('Removal', { tableID: job!.tableID, rsmspecial: 'Mind the cat' });
  failOn([/too long/, 500], [/Mind the cat/, 503]);
  await run();
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'unanswered' });
  expect(await device.pendingChanges()).not.toEqual([]);
});

test('a service that answers nothing at all keeps all that waits waiting', async () => {
  await addChair('u-1');
  failOn([/./, 500]);
  for (const __ of [1, 2, 3]) expect(await run()).toBe(false);
  vi.unstubAllGlobals();
  expect(await run()).toBe(true);
  expect([await device.pendingChanges(), told.mock.calls]).toEqual([[], []]);
});
