import type { Signal } from '@preact/signals-core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { fillCodes } from '#session/codes.fixture';
import { current, setCurrentDefaults } from '#session/current';
import { blankRow, type CodeRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { resetSyncWorkers, runDueTimers, syncWorker } from './timers';

const settings = (values: Record<string, string>) =>
  fillCodes(Object.entries(values).map(([ccode, cvalue]) => blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue })));

const connect = (connected: boolean) => {
  (network.state as Signal<NetworkState>).value = { connected, type: connected ? 'wifi' : 'none' };
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0);
  connect(false);
  current.loginDate = plainDates.toLong();
});
afterEach(() => {
  setCurrentDefaults();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

it.each<[string, Parameters<typeof syncWorker>[1], Record<string, string>, number | undefined]>([
  ['ChatSync', undefined, { MessageCheckInterval: '5' }, 300_000],
  ['ChatSync', undefined, { MessageCheckInterval: '90' }, 5_400_000],
  ['ChatSync', undefined, { MessageCheckInterval: '99999999' }, 2 ** 31 - 1],
  ['ChatSync', undefined, { MessageCheckInterval: '0' }, 600_000],
  ['ChatSync', undefined, { MessageCheckInterval: 'Disabled' }, undefined],
  ['ChatSync', 'delay', { BackgroundSyncMode: 'Disabled' }, undefined],
  ['ChatSync', -3, {}, 600_000],
  ['JobSync', 61, {}, 61_000],
  ['JobSync', 901, {}, 600_000],
  ['JobSync', 'delay', {}, 10_000],
  ['CodeSync_ALL', 'delay', {}, 2000],
  ['Barcode', undefined, {}, undefined],
])('%s, %s with %o', async (kind, time, values, delay) => {
  settings(values);
  await syncWorker(kind, time);
  const start = Date.now();
  vi.advanceTimersToNextTimer();
  expect(Date.now() - start || undefined).toBe(delay);
});

it('the check for messages goes on through a day without a network, and ends with the session', async () => {
  settings({ MessageCheckInterval: '5' });
  current.sync = { username: 'JS', password: '', salt: '' };
  resetSyncWorkers();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(vi.getTimerCount()).toBe(1);
  setCurrentDefaults();
  expect(vi.getTimerCount()).toBe(0);
});

it.each([
  ['5', 10_000],
  ['Disabled', undefined],
])('a network that comes back brings the next check forward, if the office wants any: %s', (minutes, delay) => {
  settings({ MessageCheckInterval: minutes });
  resetSyncWorkers();
  connect(true);
  const start = Date.now();
  vi.advanceTimersToNextTimer();
  expect(Date.now() - start || undefined).toBe(delay);
});

/** Somebody answers, though no office. */
const stranger = async () => new Response('', { status: 503 });
const nobody = () => Promise.reject(new TypeError());

it.each([
  { network: 'comes a second before the screen', at: 0, answer: stranger, tries: [0, 300] },
  { network: 'comes a second after the screen', at: 2000, answer: stranger, tries: [3, 303] },
  { network: 'reaches nobody yet', at: 0, answer: nobody, tries: [0, 2, 4, 6, 306] },
])('taken out of the pocket, a device whose network $network tries after $tries seconds', async (how) => {
  await database.open();
  settings({ MessageCheckInterval: '5' });
  current.sync = { username: 'JS', password: '', salt: '' };
  resetSyncWorkers();
  vi.setSystemTime(Date.now() + 3_600_000);
  const screen = performance.now() + 1000;
  const tries: number[] = [];
  vi.stubGlobal('fetch', () => {
    tries.push(Math.round((performance.now() - screen) / 1000));
    return how.answer();
  });
  setTimeout(connect, how.at, true);
  await vi.advanceTimersByTimeAsync(1000);
  runDueTimers();
  // The network also puts the clock right.
  vi.setSystemTime(Date.now() - 7_200_000);
  await vi.advanceTimersByTimeAsync(310_000);
  expect(tries).toEqual(how.tries);
});
