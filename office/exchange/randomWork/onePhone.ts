import type { Signal } from '@preact/signals-core';
import { expect, vi } from 'vitest';
import { initSession } from '#core/app/init';
import { sync, syncWorker } from '#core/sync/sync';
import { setUpDeviceForCompany } from '#core/user/download';
import { login } from '#core/user/signIn';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { setCurrentEntryAndJob } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { config } from '#session/config';
import { ENTRY_KEY, SMALL_JOB } from './smallJob';

/*
 * The phone of one person. A test imports this file anew whenever the phone starts the app, because the app then has
 * lost all its variables.
 */

export { dayWork } from './dayWork';

const setNetwork = (connected: boolean): void => {
  (network.state as Signal<NetworkState>).value = { connected, type: 'wifi' };
};

/** Otherwise, the phone has no network. */
async function withNetwork(exchange: () => Promise<unknown>): Promise<void> {
  setNetwork(true);
  await exchange();
  // Cancel the planned runs, because the test decides when the next exchange begins.
  await syncWorker('ALL');
  setNetwork(false);
}

/** The user answers every question with yes. */
export async function start(serviceUrl: string): Promise<void> {
  Object.assign(config, { serviceUrl, companyCode: 'lantern' });
  setNetwork(false);
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  vi.spyOn(message, 'confirm').mockResolvedValue(1);
  await database.open();
  await initSession();
  await selectJob();
}

async function selectJob(): Promise<void> {
  const [entry] = await diary.getByMid(ENTRY_KEY);
  if (entry) await setCurrentEntryAndJob(entry);
}

/** As the login page does on a new phone. */
export const signIn = (): Promise<void> =>
  withNetwork(async () => {
    const fields = { username: 'KB', password: 'practice', vehicle: '', remember: true };
    expect([await setUpDeviceForCompany(fields), await login(fields)]).toEqual([undefined, undefined]);
  });

export const send = (): Promise<void> =>
  withNetwork(async () => expect(await syncWorker('ChatSync', 'now')).toBe(true));

export const refreshJob = (): Promise<void> =>
  withNetwork(async () => {
    const request = { silent: true, userDriven: true, rpidnumber: SMALL_JOB };
    expect(await sync.sendPendingChanges(request)).toMatchObject({ outcome: 'done' });
  });

/** Also deletes what the phone has from the day before. */
export async function receiveJob(): Promise<void> {
  await database.deleteData(true);
  await refreshJob();
  await selectJob();
}
