import { forceDetails } from '#database/map/requestHeader';
import type { Sync } from '#database/rows';
import { sendFileRow, sendRemoval, sendRows } from './requests/sendDirectly';
import { sendRequest } from './requests/sendRequest';
import { sendFile } from './requests/uploadFiles';
import type { SyncMode } from './run/run';
import { newSyncID } from './run/syncID';
import { createSyncResult, type SyncResult } from './run/syncResult';
import { lastSync } from './wire/lastSync';
import type { SyncRequest } from './wire/request';
import { pingServer } from './wire/send';

/*
 * An older interface of the synchronisation. It is public, but the app itself doesn't use it. The caller first
 * sets the mode of the next request with `setManualSync`, then sends the request with `get`, and then asks for its
 * results. The app calls `sendRequest` instead, which takes the mode and returns the result.
 */

const isDone = ({ outcome }: SyncResult): boolean => outcome === 'done';

let nextMode: SyncMode | undefined;
let lastResult = createSyncResult();

/** Sends a request to the office and returns whether it was successful. */
async function get(request: SyncRequest): Promise<boolean> {
  const mode = nextMode;
  nextMode = undefined;
  lastResult = createSyncResult();
  lastResult = await sendRequest(request, mode);
  return isDone(lastResult);
}

/**
 * Compares two rows of the change log. Sorts them by the changed record, with its newest change first, or by the order
 * in which the changes were made.
 */
function sortData(byRecord: boolean, one: Pick<Sync, 'stable' | 'sid' | 'tableID'>, other: typeof one): number {
  if (!byRecord) return one.tableID - other.tableID;
  const [a, b] = [one, other].map(({ stable, sid }) => `${stable}\n${sid}`) as [string, string];
  return a === b ? other.tableID - one.tableID : a < b ? -1 : 1;
}

/** Public API. The app itself doesn't call these functions. */
export const externalApi = {
  get,

  /** Says that the user has started the next request, and whether their pending changes are sent with it. */
  setManualSync(manual: boolean, jobSync = false, stop?: 'STOP'): Promise<true> {
    const manualMode = jobSync ? 'withChanges' : 'alone';
    nextMode = manual ? manualMode : undefined;
    return newSyncID(stop);
  },

  sendManual: async (...args: Parameters<typeof sendRows>): Promise<boolean> => isDone(await sendRows(...args)),
  sendRemovalFile: async (_silent: boolean, ...args: Parameters<typeof sendFileRow>): Promise<boolean> =>
    isDone(await sendFileRow(...args)),

  getSyncData: () => (isDone(lastResult) ? { result: true, updates: lastResult.updates } : undefined),
  getErrorMessage: () => lastResult.reason,
  getVRepeatSync: () => lastResult.needsAnotherRequest,
  getRecordsSynced: () => lastResult.sentCount,

  lastSync,
  connect: pingServer,
  sendRemoval,
  sendFile,
  sortData,
  forceDetails,
};
