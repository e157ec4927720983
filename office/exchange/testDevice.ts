import { afterAll, beforeEach, expect } from 'vitest';
import { createSyncResult } from '#core/sync/run/syncResult';
import { type SyncRequest, sync } from '#core/sync/sync';
import { findStaffMember } from '#core/user/session';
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

/** Sends the pending changes, as the button "Send" of the sync page does. `options` are added to the request. */
const sendWithResult = (options: SyncRequest = {}) =>
  sync.sendRequest({ silent: true, userDriven: true, ...options }, 'withChanges');

/**
 * Starts a simulated device: the app's real synchronisation and database, without its screens. It is connected to a
 * practice office of its own, whose rows a test can read and edit, and whose replies can fail. Before each test, the
 * device receives the office's codes, which are its settings, pick lists and users.
 */
export async function startDevice() {
  const office = await startTestOffice();
  afterAll(office.close);
  config.serviceUrl = office.baseUrl;
  await installation.setUp('lantern');
  await database.open();
  const credentials = { username: 'JS', password: 'practice' };
  // Encrypt the password only once, because that is slow on purpose. All users of the practice office have the same.
  const password = cipher.enc(credentials.password);

  let codesRequest: ReturnType<typeof sync.sendRequest> | undefined;
  /**
   * Receives the codes, unless they are already here. This is done before the first test and not while the file is
   * loaded, because loading has no time limit: a request without a reply would block the whole test run.
   */
  async function receiveCodes(): Promise<void> {
    codesRequest ??= withTimeout(
      50_000,
      sync.sendRequest({ ...sync.wrapper('Codes'), ...credentials, silent: true }),
      createSyncResult({ reason: 'The codes have not come.' }),
    );
    const { outcome, reason } = await codesRequest;
    expect(outcome, reason).toBe('done');
  }
  beforeEach(receiveCodes);

  return {
    ...office,
    /** Lets the office fail at the next request, in the way that `fault` describes. `{}` ends all faults. */
    simulateFault: (fault: Fault) => office.post('misbehave', fault),
    /** Adds or changes rows at the office, as its staff do. A row with a value in `deleted` is deleted. */
    editOfficeRows: (table: string, rows: OfficeRow | OfficeRow[]) => office.post(`${table}.json`, rows),

    /** Signs a user in, such as "JS". Each user has a database of their own, as if they had their own device. */
    async login(name: string) {
      await receiveCodes();
      await database.openUser(name);
      current.user = findStaffMember(await code.getUserList(), name)!;
      current.sync = { username: name, password, salt: passphrase() };
    },
    logout: () => setCurrentDefaults(),

    sendWithResult,
    /** Sends the pending changes. Returns whether the office has accepted them. */
    send: async (options?: SyncRequest) => (await sendWithResult(options)).outcome === 'done',

    /** Reads the entries of the change log that the office hasn't acknowledged yet, except events of the app's use. */
    pendingChanges: () => database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'neq', val: 'Event' }] }),
  };
}

/** The number of a job with an inventory. The user JS works on it today. */
export const JOB = 'R10234';

/**
 * Starts a device on which the user JS is signed in. Before each test, the practice office gets its original data back,
 * and the device has only these jobs.
 */
export async function startDeviceWithJobs(...jobs: string[]) {
  const device = await startDevice();
  beforeEach(async () => {
    await device.post('reset');
    device.logout();
    await device.login('JS');
    await database.deleteData(true);
    for (const jobNumber of jobs) expect(await device.send({ rpidnumber: jobNumber })).toBe(true);
  });
  return device;
}

/**
 * Adds a chair to the inventory of the job, and returns its row ID on the device. The office recognises the chair by
 * `clientId`. `values` are added to the row or replace its values.
 */
export async function addChair(clientId: string, values = {}): Promise<number> {
  const chair = { rpidnumber: JOB, rctype: 'Furniture', rcinvent: 'Y', rcdesc: 'Chair', rcunique: clientId, ...values };
  const [rowId] = await database.save('Remcost', chair);
  return rowId!;
}

export const readStoredLine = async (rowId: number) =>
  (await database.q({ table: 'Remcost', conditions: [{ name: 'tableID', op: 'key', val: rowId }] }))[0];

export const readStoredJob = async (jobNumber: string) =>
  (await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: jobNumber }] }))[0]!;

/** Gives a setting of the office another value on this device while `work` is running. */
export async function withSetting(settingName: string, value: string, work: () => Promise<unknown>): Promise<void> {
  const [setting] = await code.getByCode('Setting', settingName);
  const changeTo = async (newValue = '') => {
    await code.save({ tableID: setting!.tableID, cvalue: newValue }, { bypass: true });
    await loadCodesAll();
  };
  await changeTo(value);
  await work();
  await changeTo(setting!.cvalue);
}
