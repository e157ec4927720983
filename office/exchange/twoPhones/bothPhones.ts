import { afterEach, beforeEach, expect, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { JOB, startDeviceWithJobs } from '../testDevice';

/*
 * Simulates the phones of two colleagues, JS (Jo Smith) and KB (Karim Bell), who work on the same job. Both phones are
 * the same process: signing in as the other user opens that user's own database.
 */

export const device = await startDeviceWithJobs();

/** Continues on the phone of this user, such as "KB". Every phone has its own database and its own pending changes. */
export async function switchToPhoneOf(name: string): Promise<void> {
  device.logout();
  await device.login(name);
}

/** Sends the pending changes of the current phone, and receives what others have changed in the job. */
export const syncJob = async () =>
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: JOB })).toMatchObject({
    outcome: 'done',
  });

// At the beginning of each test, both phones have the job as it is at the office.
beforeEach(async () => {
  for (const name of ['KB', 'JS']) {
    await switchToPhoneOf(name);
    await database.deleteData(true);
    await syncJob();
  }
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Lets both colleagues work without a network, first JS and then KB, and synchronises their phones afterwards. So
 * neither knows of the other's work when they enter something. `work` is called with the name of the user.
 *
 * `sendingOrder` says whose phone synchronises first. Each phone does so three times, so that it also receives what the
 * merge on the other phone has changed. With an empty `work`, the phones only synchronise.
 */
export async function workOnBothPhones(
  sendingOrder: readonly string[],
  work: (name: string) => Promise<unknown>,
): Promise<void> {
  // The work has to be later than the last synchronisation.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await work(name);
  }
  for (const name of [...sendingOrder, ...sendingOrder, ...sendingOrder]) {
    await switchToPhoneOf(name);
    await syncJob();
  }
}

/** Splits a list with commas, such as "JS, KB", and sorts it, because the order of merged lists doesn't matter. */
export const splitAndSort = (list: string) => list.split(/, ?/).filter(Boolean).sort();

/** Most tests run with both orders, because the result must not depend on whose phone sends first. */
export const sendingOrders = [
  ['JS', 'KB'],
  ['KB', 'JS'],
];
