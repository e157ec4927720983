import type { Signal } from '@preact/signals-core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { fillCodes } from '#session/codes.fixture';
import { current, setCurrentDefaults } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { resetSyncWorkers, runDueTimers, syncWorker } from './timers';

const setSettings = (values: Record<string, string>) =>
  fillCodes(
    Object.entries(values).map(([ccode, cvalue]) => blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue })),
  );

const simulateNetwork = (connected: boolean) => {
  (network.state as Signal<NetworkState>).value = { connected, type: connected ? 'wifi' : 'none' };
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0);
  simulateNetwork(false);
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
])(
  'a run of the kind "%s" with the time %s and the settings %o starts after %s ms',
  async (kind, time, values, delay) => {
    setSettings(values);
    await syncWorker(kind, time);
    const planningTime = Date.now();
    vi.advanceTimersToNextTimer();
    expect(Date.now() - planningTime || undefined).toBe(delay);
  },
);

it('the regular run stays planned during a day without a network, until the user signs out', async () => {
  setSettings({ MessageCheckInterval: '5' });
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
])('when the network comes back and the interval is "%s", the regular run starts after %s ms', (minutes, delay) => {
  setSettings({ MessageCheckInterval: minutes });
  resetSyncWorkers();
  simulateNetwork(true);
  const connectionTime = Date.now();
  vi.advanceTimersToNextTimer();
  expect(Date.now() - connectionTime || undefined).toBe(delay);
});

/** Simulates another server that replies instead of the office's server, for example that of a hotel's Wi-Fi. */
const mockOtherServer = async () => new Response('', { status: 503 });
const mockNoReply = () => Promise.reject(new TypeError());

it.each([
  {
    network: 'comes back a second before the screen is on',
    networkDelay: 0,
    fetch: mockOtherServer,
    attempts: [0, 300],
  },
  {
    network: 'comes back a second after the screen is on',
    networkDelay: 2000,
    fetch: mockOtherServer,
    attempts: [3, 303],
  },
  { network: 'doesn’t reach any server yet', networkDelay: 0, fetch: mockNoReply, attempts: [0, 2, 4, 6, 306] },
])(
  'if the network $network, a phone that wakes up sends after $attempts seconds',
  async ({ networkDelay, fetch, attempts }) => {
    await database.open();
    setSettings({ MessageCheckInterval: '5' });
    current.sync = { username: 'JS', password: '', salt: '' };
    resetSyncWorkers();
    vi.setSystemTime(Date.now() + 3_600_000);
    const screenOnTime = performance.now() + 1000;
    const actualAttempts: number[] = [];
    vi.stubGlobal('fetch', () => {
      actualAttempts.push(Math.round((performance.now() - screenOnTime) / 1000));
      return fetch();
    });
    setTimeout(simulateNetwork, networkDelay, true);
    await vi.advanceTimersByTimeAsync(1000);
    runDueTimers();
    // The phone also corrects its clock when the network comes back.
    vi.setSystemTime(Date.now() - 7_200_000);
    await vi.advanceTimersByTimeAsync(310_000);
    expect(actualAttempts).toEqual(attempts);
  },
);
