import { expect, test, vi } from 'vitest';
import { isQueued } from '#core/sync/engine/queue';
import { runDueTimers, sync, syncWorker } from '#core/sync/sync';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { http } from '#device/http';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { JOB, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

test('a reply that comes when its user has gone reaches his own data, and what he sent stands at the office once', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour' });
  const relieved = new Promise<void>((done) =>
    device.beforeNextReply(() => {
      device.logout();
      return device.login('KB').then(done);
    }),
  );
  // Who waits for it hears nothing more.
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await relieved;
  await vi.waitFor(() => expect(isQueued('JobSync')).toBe(false));
  expect(await database.recordCount('Removal')).toBe(0);
  await device.login('JS');
  expect(await device.pendingChanges()).toEqual([]);
  expect(await device.officeRows('Custcon', { ccname: 'Neighbour' })).toHaveLength(1);
});

test('cancelling ends a slow request at once, and each of those that wait gets its own answer', async () => {
  // Until both have ended, the office doesn't answer.
  device.beforeNextReply(async () => {
    await spinner.cancelAction()!();
    await Promise.all(both);
  });
  const both = [device.send(), device.send({ number: 'R1' })];
  expect(await Promise.all(both)).toEqual([false, false]);
  const [missing, found] = [device.sendWithResult({ number: 'R1' }), device.sendWithResult({ number: '10102' })];
  expect(await missing).toMatchObject({ outcome: 'refused', reason: 'Job R1 was not found.' });
  expect(await found).toMatchObject({ outcome: 'done', reason: '' });
  expect(spinner.cancelAction()).toBeUndefined();
});

test('a user who goes back to the default settings is still signed in', async () => {
  const login = { ...current.sync };
  const { outcome } = await sync.sendRequest({ loginSync: true, resetDefaults: true, silent: true });
  expect(outcome).toBe('done');
  expect(current.sync).toEqual(login);
  expect(await device.send()).toBe(true);
});

test('an action that begins while the last one is being closed has an id of its own', async () => {
  await device.send();
  const closing = sync.finaliseSync();
  await sync.newSyncID();
  expect(await closing).toBe(true);
  await device.simulateFault({ down: true, times: 2 });
  for (const isClosed of [false, false, true]) expect(await sync.finaliseSync()).toBe(isClosed);
});

test('a tick costs one question for news and one message, and calls for nothing more', async () => {
  const [line] = await remcost.get({ rp: JOB, reminvent: 'Y' });
  await remcost.checked({ id: line!.tableID }, { num: 1, typeAll: await remcost.getCheckTypes(JOB) });
  const posts = vi.spyOn(http, 'send');
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rp: JOB })).toMatchObject({
    needsAnotherRequest: false,
  });
  expect(posts).toHaveBeenCalledTimes(2);
});

test('what was entered goes as soon as the app is taken out of the pocket, if its time has come by the clock', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour' });
  await syncWorker('ChatSync', 5);
  runDueTimers();
  expect(isQueued('ChatSync')).toBe(false);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 300_000 });
  runDueTimers();
  await vi.waitFor(async () => expect(await device.pendingChanges()).toEqual([]));
  vi.useRealTimers();
  await syncWorker('ALL', 'stop');
});
