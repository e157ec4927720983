import { expect, test, vi } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { events } from '#session/events';
import { addChair, JOB, readStoredLine, startDeviceWithJobs, withSetting } from '../testDevice';

const OTHER = 'R10251';
const device = await startDeviceWithJobs(JOB, OTHER);

const REASON = 'The price is too high.';

/** A contact of each job, and on the first of them a piece and a charge that the office refuses. */
async function change(): Promise<number> {
  await addChair('u-refused');
  for (const rpidnumber of [JOB, OTHER]) await database.save('Custcon', { rpidnumber, ccname: 'Hale' });
  const [charge] = await database.save('Costs', { rpidnumber: JOB, costsdesc: 'Piano', costspricerate: '9999' });
  await device.simulateFault({ type: 'Costs', error: `FALSE ${REASON}`, times: 20 });
  return charge!;
}

const there = async () => [
  (await device.officeRows('Custcon', { ccname: 'Hale' })).map(({ rpidnumber }) => rpidnumber).sort(),
  (await device.officeRows('Reminvent', { rcunique: 'u-refused' })).length,
];

test.each([
  ['at once', ''],
  ['in bursts', '2'],
])('a refused charge is named with its reason, and all else goes: %s', async (_, size) => {
  const charge = await change();
  const taken: number[] = [];
  const stop = events.on('syncReceived', ({ sent }) => taken.push(sent));
  await withSetting('SyncBurstCount', size, async () => {
    const reason = `${JOB}, Account: ${REASON}`;
    expect(await sync.sendPendingChanges({ silent: true, userDriven: true })).toMatchObject({
      outcome: 'refused',
      reason,
    });
  });
  stop();
  expect(taken.reduce((sum, sent) => sum + sent)).toBe(3);
  expect(await there()).toEqual([[JOB, OTHER], 1]);
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'Costs', sid: String(charge) }]);
});

test('a man has the finish that was entered after the answer to his start was lost, though a charge beside it is refused', async () => {
  const [visit] = await device.officeRows('Diary', { rpidnumber: JOB });
  const line = { rpidnumber: JOB, ddid: visit!.ddid, rctype: 'Labour', rcdesc: 'Jo Smith', rcunique: 'u-jo' };
  const [tableID] = await database.save('Remcost', { ...line, rcstart: '08:00' });
  await device.simulateFault({ lose: true, about: 'u-jo' });
  expect(await device.send()).toBe(false);
  await database.save('Remcost', { tableID, rcfinish: '16:00' });
  await change();
  expect(await syncWorker('ChatSync', 'now')).toBe(true);
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'Costs' }]);
  expect(await device.officeRows('Remcost', { rcunique: 'u-jo' })).toMatchObject([{ rcfinish: '16:00' }]);
  expect(await readStoredLine(tableID!)).toMatchObject({ rcfinish: '16:00' });
});

test('a timed run tells once what the office refused, hears its news all the same, and tries again what was changed', async () => {
  const charge = await change();
  const told = vi.fn();
  const stop = events.on('notice', told);
  for (const __ of [1, 2]) expect(await syncWorker('ChatSync', 'now')).toBe(true);
  stop();
  expect(told.mock.calls).toEqual([[expect.objectContaining({ params: `${JOB}, Account: ${REASON}` })]]);
  expect(await there()).toEqual([[JOB, OTHER], 1]);
  await device.simulateFault({});
  await syncWorker('ChatSync', 'now');
  expect(await device.pendingChanges()).toHaveLength(1);
  await database.save('Costs', { tableID: charge, costspricerate: '99' });
  await syncWorker('ChatSync', 'now');
  expect(await device.officeRows('Costs', { costsdesc: 'Piano' })).toMatchObject([{ costspricerate: '99' }]);
  expect(await device.pendingChanges()).toEqual([]);
});

test('one comment that the office refuses holds back no other piece and nobody’s hours, and is named', async () => {
  const pieces: number[] = [];
  for (const rcno of ['1', '2', '3', '4', '5']) pieces.push(await addChair(`u-${rcno}`, { rcno }));
  expect(await device.send()).toBe(true);
  for (const tableID of pieces) {
    await database.save('Remcost', { tableID, rccomments: tableID === pieces[2] ? 'Bad \u2714' : 'Scratched' });
  }
  await database.save('Remcost', { rpidnumber: JOB, rctype: 'Labour', rcdesc: 'Jo Smith', rcact: '4' });
  await addChair('u-lamp', { rcdesc: 'Lamp' });
  await device.simulateFault({ about: 'Bad', error: `FALSE ${REASON}`, times: 99 });
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'refused', reason: `${JOB}, 3 Chair: ${REASON}` });
  expect(await device.pendingChanges()).toMatchObject([{ sid: String(pieces[2]) }]);
  await addChair('u-late');
  const told = vi.fn();
  const stop = events.on('notice', told);
  expect(await syncWorker('ChatSync', 'now')).toBe(true);
  stop();
  expect(told).not.toHaveBeenCalled();
  expect(await device.pendingChanges()).toHaveLength(1);
});

test('a job that the office no longer knows holds up no other', async () => {
  const id = await addChair('u-refused');
  await device.send();
  await database.save('Remcost', { tableID: id, rcroom: 'Attic' });
  await database.save('Custcon', { rpidnumber: OTHER, ccname: 'Hale' });
  await device.simulateFault({ type: 'Job', error: `FALSE Job ${JOB} was not found.`, times: 20 });
  expect(await syncWorker('ChatSync', 'now')).toBe(true);
  expect(await there()).toEqual([[OTHER], 1]);
  expect(await device.pendingChanges()).toMatchObject([{ sid: String(id) }]);
});

test('who may not sign in any more is told so, and nothing is sent in parts', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await device.simulateFault({ error: 'FALSE The office does not know this name.', times: 2 });
  const reason = 'The office does not know this name.';
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'refused', reason, isPartlyRefused: false });
  expect(await device.send()).toBe(true);
});

test('what the web server finds too large goes in parts, a new job whole, and one record that is too large itself stays', async () => {
  for (const n of Array(40).keys()) await addChair(`u-${n}`);
  const piano = await addChair('u-piano', { rcdesc: 'Piano', rccomments: 'x'.repeat(120_000) });
  await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Moreau' });
  await addChair('u-new', { rpidnumber: '999999' });
  const [told, refused] = [vi.fn(), vi.fn()];
  const stop = events.on('notice', told);
  const taken: string[] = [];
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const text = await new Response(init?.body).text();
    if (text.length > 100_000) return refused() ?? new Response('', { status: 413 });
    taken.push(text);
    return fetch(url, init);
  });
  expect(await syncWorker('ChatSync', 'now')).toBe(true);
  expect(told.mock.calls).toEqual([
    [expect.objectContaining({ params: `${JOB}, Piano: It is too large for the office's web server.` })],
  ]);
  refused.mockClear();
  expect(await syncWorker('ChatSync', 'now')).toBe(true);
  vi.unstubAllGlobals();
  stop();
  expect(refused).not.toHaveBeenCalled();
  expect(taken.join().match(/<Unique>u-/g)).toHaveLength(41);
  expect(taken.find((text) => text.includes('Moreau'))).toContain('u-new');
  expect(await device.pendingChanges()).toMatchObject([{ sid: String(piano) }]);
});
