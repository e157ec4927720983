import { forceDetails } from '#database/map/requestHeader';
import type { Sync } from '#database/rows';
import { sendFileRow, sendRemoval, sendRows } from './requests/manual';
import { sendRequest } from './requests/sendRequest';
import { sendFile } from './requests/uploadFiles';
import type { SyncMode } from './run/run';
import { newSyncID } from './run/syncID';
import { createSyncResult, type SyncResult } from './run/syncResult';
import { lastSync } from './wire/lastSync';
import type { SyncRequest } from './wire/request';
import { pingOffice } from './wire/send';

/*
 * The exchange under its older names, for whoever calls by them: a request is marked first, and what it left is read
 * after it. The app itself uses `ask`, whose answer is its own.
 */

const isDone = ({ outcome }: SyncResult): boolean => outcome === 'done';

let mark: SyncMode | undefined;
let last = createSyncResult();

async function get(request: SyncRequest): Promise<boolean> {
  const mode = mark;
  mark = undefined;
  last = createSyncResult();
  last = await sendRequest(request, mode);
  return isDone(last);
}

/**
 * Compares two rows of the change log. Sorts them by the changed record, with its newest change first, or by the order in
 * which the changes were made.
 */
function sortData(byRecord: boolean, one: Pick<Sync, 'stable' | 'sid' | 'tableID'>, other: typeof one): number {
  if (!byRecord) return one.tableID - other.tableID;
  const [a, b] = [one, other].map(({ stable, sid }) => `${stable}\n${sid}`) as [string, string];
  return a === b ? other.tableID - one.tableID : a < b ? -1 : 1;
}

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  get,

  setManualSync(manual: boolean, jobSync = false, stop?: 'STOP'): Promise<true> {
    mark = manual ? (jobSync ? 'withChanges' : 'alone') : undefined;
    return newSyncID(stop);
  },

  sendManual: async (...args: Parameters<typeof sendRows>): Promise<boolean> => isDone(await sendRows(...args)),
  sendRemovalFile: async (_silent: boolean, ...args: Parameters<typeof sendFileRow>): Promise<boolean> =>
    isDone(await sendFileRow(...args)),

  getSyncData: () => (isDone(last) ? { result: true, updates: last.updates } : undefined),
  getErrorMessage: () => last.reason,
  getVRepeatSync: () => last.needsAnotherRequest,
  getRecordsSynced: () => last.sent,

  lastSync,
  connect: pingOffice,
  sendRemoval,
  sendFile,
  sortData,
  forceDetails,
};
