import { afterEach, beforeEach, expect, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { JOB, startDeviceWithJobs } from '../testDevice';

export const device = await startDeviceWithJobs();

/** The phone of one of the crew; both have the same job. */
export async function switchToPhoneOf(name: string): Promise<void> {
  device.logout();
  await device.login(name);
}

export const syncJob = async () =>
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: JOB })).toMatchObject({
    outcome: 'done',
  });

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

/** Works on both phones without a network, some seconds after they have heard the news; then each sends and hears, in this order. */
export async function workOnBothPhones(
  order: readonly string[],
  work: (name: string) => Promise<unknown>,
): Promise<void> {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await work(name);
  }
  for (const name of [...order, ...order, ...order]) {
    await switchToPhoneOf(name);
    await syncJob();
  }
}

export const splitAndSort = (list: string) => list.split(/, ?/).filter(Boolean).sort();

export const sendingOrders = [
  ['JS', 'KB'],
  ['KB', 'JS'],
];
