import { expect, test, vi } from 'vitest';
import { isRunQueued } from '#core/sync/engine/queue';
import { runDueTimers, sync, syncWorker } from '#core/sync/sync';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { http } from '#device/http';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { JOB, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

test('if another user signs in before a reply arrives, the reply is stored for the user who has sent the request', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour' });
  const hasChangedUser = new Promise<void>((resolve) =>
    device.beforeNextReply(() => {
      device.logout();
      return device.login('KB').then(resolve);
    }),
  );
  // The page that waits for the request belongs to the first user, so it gets no success.
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await hasChangedUser;
  await vi.waitFor(() => expect(isRunQueued('JobSync')).toBe(false));
  // The second user has received nothing, and the first one has nothing left to send.
  expect(await database.recordCount('Removal')).toBe(0);
  await device.login('JS');
  expect(await device.pendingChanges()).toEqual([]);
  expect(await device.officeRows('Custcon', { ccname: 'Neighbour' })).toHaveLength(1);
});

test('"Cancel" ends a slow request and those that wait for it, and each later request gets its own result', async () => {
  // The office replies only after both requests have ended.
  device.beforeNextReply(async () => {
    await spinner.cancelAction()!();
    await Promise.all(cancelledRequests);
  });
  const cancelledRequests = [device.send(), device.send({ number: 'R1' })];
  expect(await Promise.all(cancelledRequests)).toEqual([false, false]);
  const requestOfUnknownJob = device.sendWithResult({ number: 'R1' });
  const requestOfKnownJob = device.sendWithResult({ number: '10102' });
  expect(await requestOfUnknownJob).toMatchObject({ outcome: 'refused', reason: 'Job R1 was not found.' });
  expect(await requestOfKnownJob).toMatchObject({ outcome: 'done', reason: '' });
  expect(spinner.cancelAction()).toBeUndefined();
});

test('a user who resets their settings to the defaults stays signed in', async () => {
  const sessionBefore = { ...current.sync };
  const { outcome } = await sync.sendRequest({ loginSync: true, resetDefaults: true, silent: true });
  expect(outcome).toBe('done');
  expect(current.sync).toEqual(sessionBefore);
  expect(await device.send()).toBe(true);
});

test('an action of the user that begins while the office is told that the last one has ended gets its own ID', async () => {
  await device.send();
  const ending = sync.finaliseSync();
  await sync.newSyncID();
  expect(await ending).toBe(true);
  // The second action is still open. It ends as soon as the office can be reached.
  await device.simulateFault({ down: true, times: 2 });
  for (const isEnded of [false, false, true]) expect(await sync.finaliseSync()).toBe(isEnded);
});

test('ticking an item takes only two requests: one for the updates of the job, and one that sends the tick', async () => {
  const [item] = await remcost.get({ rp: JOB, reminvent: 'Y' });
  await remcost.checked({ id: item!.tableID }, { num: 1, typeAll: await remcost.getCheckTypes(JOB) });
  const sendHttp = vi.spyOn(http, 'send');
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rp: JOB })).toMatchObject({
    needsAnotherRequest: false,
  });
  expect(sendHttp).toHaveBeenCalledTimes(2);
});

test('if the regular run became due while the phone was asleep, it starts as soon as the phone wakes up', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Neighbour' });
  await syncWorker('ChatSync', 5);
  runDueTimers();
  expect(isRunQueued('ChatSync')).toBe(false);
  // Five minutes later by the clock. The timer itself has stood still.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 300_000 });
  runDueTimers();
  await vi.waitFor(async () => expect(await device.pendingChanges()).toEqual([]));
  vi.useRealTimers();
  await syncWorker('ALL', 'stop');
});
