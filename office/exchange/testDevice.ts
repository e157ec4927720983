import { afterAll, beforeEach, expect } from 'vitest';
import { createSyncResult } from '#core/sync/run/syncResult';
import { fileUpload } from '#core/sync/sending/fileUpload';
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

/** As the button "Send" of the sync page does. */
const sendWithResult = (options: SyncRequest = {}) =>
  sync.sendRequest({ silent: true, userDriven: true, ...options }, 'withChanges');

/**
 * A simulated device has the app's real synchronisation and database, but no screens, and a practice office of its own.
 * Before the first test, it receives the office's codes, which are its settings, pick lists and users.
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
   * `startDevice` doesn't wait for the codes, because it runs while a test file is loaded, and loading has no time
   * limit: a request without a reply would block the whole test run.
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
    /** `{}` ends all faults. */
    simulateFault: (fault: Fault) => office.post('misbehave', fault),
    /** Also adds new rows. A row with a value in `deleted` is deleted. */
    editOfficeRows: (table: string, rows: OfficeRow | OfficeRow[]) => office.post(`${table}.json`, rows),

    /** Each user has a database of their own, as if they had their own device. */
    async login(name: string) {
      await receiveCodes();
      await database.openUser(name);
      current.user = findStaffMember(await code.getUserList(), name)!;
      current.sync = { username: name, password, salt: passphrase() };
    },
    logout: () => setCurrentDefaults(),

    sendWithResult,
    /** Returns whether the office has accepted the changes. */
    send: async (options?: SyncRequest) => (await sendWithResult(options)).outcome === 'done',

    /** Events of the app's use are left out. */
    pendingChanges: () => database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'neq', val: 'Event' }] }),
  };
}

/** A job with an inventory, on which the user JS works today. */
export const JOB = 'R10234';

/** Before each test, the office gets its original data back, JS is signed in, and the device has only these jobs. */
export async function startDeviceWithJobs(...jobs: string[]) {
  const device = await startDevice();
  beforeEach(async () => {
    await device.post('reset');
    device.logout();
    await device.login('JS');
    await database.deleteData(true);
    // Otherwise, the upload of an earlier test would continue and send new photos too early.
    fileUpload.markAsEnded();
    for (const jobNumber of jobs) expect(await device.send({ rpidnumber: jobNumber })).toBe(true);
  });
  return device;
}

/** Returns the row ID of the chair. */
export async function addChair(clientId: string, values = {}): Promise<number> {
  const chair = { rpidnumber: JOB, rctype: 'Furniture', rcinvent: 'Y', rcdesc: 'Chair', rcunique: clientId, ...values };
  const [rowId] = await database.save('Remcost', chair);
  return rowId!;
}

export const readStoredLine = async (rowId: number) =>
  (await database.q({ table: 'Remcost', conditions: [{ name: 'tableID', op: 'key', val: rowId }] }))[0];

export const readStoredJob = async (jobNumber: string) =>
  (await database.q({ table: 'Removal', conditions: [{ name: 'rnumber', op: 'key', val: jobNumber }] }))[0]!;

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
