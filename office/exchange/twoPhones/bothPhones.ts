import { afterEach, beforeEach, expect, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { JOB, startDeviceWithJobs } from '../testDevice';

/*
 * Simulates the phones of two colleagues, JS (Jo Smith) and KB (Karim Bell), who work on the same job. Both phones are
 * the same process: signing in as the other user opens that user's own database.
 */

export const device = await startDeviceWithJobs();

export async function switchToPhoneOf(name: string): Promise<void> {
  device.logout();
  await device.login(name);
}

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
 * First JS works and then KB, without receiving each other's changes. Then the phones synchronise in the
 * `sendingOrder`, three times, so that each also receives what the merge on the other one has changed. With an empty
 * `work`, they only synchronise, for example to receive a row that the test has added at the office.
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

/** The order of merged lists doesn't matter. */
export const splitAndSort = (list: string) => list.split(/, ?/).filter(Boolean).sort();

/** Most tests run with both orders, because the result must not depend on whose phone sends first. */
export const sendingOrders = [
  ['JS', 'KB'],
  ['KB', 'JS'],
];
