import { afterAll, beforeEach, expect } from 'vitest';
import { createSyncResult } from '#core/sync/run/syncResult';
import { type SyncRequest, sync } from '#core/sync/sync';
import { findStaff } from '#core/user/session';
import { database } from '#database/database';
import { withTimeout } from '#device/timing';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { cipher, passphrase } from '#session/access/cipher';
import { installation } from '#session/access/installation';
import { config } from '#session/config';
import { current, setCurrentDefaults } from '#session/current';
import type { OfficeRow } from '../company/createRows';
import type { Fault } from '../faults';
import { startTestOffice } from '../testOffice';

/** What the sync screen asks for when its user presses "Send". */
const sendWithResult = (more: SyncRequest = {}) =>
  sync.sendRequest({ silent: true, userDriven: true, ...more }, 'withChanges');

/** The app's own engine and database, with a practice office that can be told to go wrong. */
export async function startDevice() {
  const office = await startTestOffice();
  afterAll(office.close);
  config.serviceUrl = office.baseUrl;
  await installation.setUp('lantern');
  await database.open();
  const login = { username: 'JS', password: 'practice' };
  // Slow on purpose, and the same for everybody who signs in here.
  const password = cipher.enc(login.password);

  let codes: ReturnType<typeof sync.sendRequest> | undefined;
  /** Tests wait for them. Their file would do so without a limit while it loads, also in a run that has failed already. */
  async function receiveCodes(): Promise<void> {
    codes ??= withTimeout(
      50_000,
      sync.sendRequest({ ...sync.wrapper('Codes'), ...login, silent: true }),
      createSyncResult({ reason: 'The codes have not come.' }),
    );
    const { outcome, reason } = await codes;
    expect(outcome, reason).toBe('done');
  }
  beforeEach(receiveCodes);

  return {
    ...office,
    simulateFault: (mischief: Fault) => office.post('misbehave', mischief),
    editOfficeRows: (table: string, rows: OfficeRow | OfficeRow[]) => office.post(`${table}.json`, rows),

    async login(name: string) {
      await receiveCodes();
      await database.openUser(name);
      current.user = findStaff(await code.getUserList(), name)!;
      current.sync = { username: name, password, salt: passphrase() };
    },
    logout: () => setCurrentDefaults(),

    sendWithResult,
    /** Answers whether the office did it. */
    send: async (more?: SyncRequest) => (await sendWithResult(more)).outcome === 'done',

    /** What waits to be sent, events apart. */
    pendingChanges: () => database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'neq', val: 'Event' }] }),
  };
}

/** A job with an inventory, on which JS works today. */
export const JOB = 'R10234';

/** The device of JS. Each test begins with an office as on its first day, and with these jobs alone on the device. */
export async function startDeviceWithJobs(...jobs: string[]) {
  const device = await startDevice();
  beforeEach(async () => {
    await device.post('reset');
    device.logout();
    await device.login('JS');
    await database.deleteData(true);
    for (const rpidnumber of jobs) expect(await device.send({ rpidnumber })).toBe(true);
  });
  return device;
}

/** Adds a line to the inventory, with the mark by which the office knows it again; answers its row id. */
export async function addChair(rcunique: string, more = {}): Promise<number> {
  const line = { rpidnumber: JOB, rctype: 'Furniture', rcinvent: 'Y', rcdesc: 'Chair', rcunique, ...more };
  const [tableID] = await database.save('Remcost', line);
  return tableID!;
}

export const readStoredLine = async (tableID: number) =>
  (await database.q({ table: 'Remcost', conditions: [{ name: 'tableID', op: 'key', val: tableID }] }))[0];

export const readStoredJob = async (rnumber: string) =>
  (await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: rnumber }] }))[0]!;

/** Gives a setting another value for the time of the work. */
export async function withSetting(ccode: string, value: string, work: () => Promise<unknown>): Promise<void> {
  const [setting] = await code.getByCode('Setting', ccode);
  const set = async (cvalue = '') => {
    await code.save({ tableID: setting!.tableID, cvalue }, { bypass: true });
    await loadCodesAll();
  };
  await set(value);
  await work();
  await set(setting!.cvalue);
}
