import { afterEach, beforeEach, expect, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { JOB, startWork } from './testDevice';

export const device = await startWork();

/** The phone of one of the crew; both have the same job. */
export async function phoneOf(name: string): Promise<void> {
  device.logout();
  await device.login(name);
}

export const exchange = async () =>
  expect(await sync.askAll({ silent: true, userDriven: true, rpidnumber: JOB })).toMatchObject({ outcome: 'done' });

beforeEach(async () => {
  for (const name of ['KB', 'JS']) {
    await phoneOf(name);
    await database.deleteData(true);
    await exchange();
  }
});

afterEach(() => {
  vi.useRealTimers();
});

/** Works on both phones without a network, some seconds after they have heard the news; then each sends and hears, in this order. */
export async function bothWork(order: readonly string[], work: (name: string) => Promise<unknown>): Promise<void> {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    await work(name);
  }
  for (const name of [...order, ...order, ...order]) {
    await phoneOf(name);
    await exchange();
  }
}

export const partsOf = (list: string) => list.split(/, ?/).filter(Boolean).sort();

export const orders = [
  ['JS', 'KB'],
  ['KB', 'JS'],
];
