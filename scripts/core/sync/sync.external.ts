import { forceDetails } from '#database/map/requestHeader';
import type { ChangeLogEntry } from '#database/rows';
import { sendFileRow, sendRemoval, sendRows } from './requests/sendDirectly';
import { sendRequest } from './requests/sendRequest';
import { continueFileUpload } from './requests/uploadFiles';
import type { UserRequestMode } from './run/run';
import { newSyncID } from './run/syncID';
import { createSyncResult, type SyncResult } from './run/syncResult';
import { lastSync } from './wire/lastSync';
import type { SyncRequest } from './wire/request';
import { pingServer } from './wire/send';

/*
 * An older interface of the synchronisation. It is public, but the app itself doesn't use it. The caller first sets the
 * mode of the next request with `setManualSync`, then sends the request with `get`, and then asks for its results. The
 * app calls `sendRequest` instead, which takes the mode and returns the result.
 */

const isDone = ({ outcome }: SyncResult): boolean => outcome === 'done';

let nextMode: UserRequestMode | undefined;
let lastResult = createSyncResult();

/** Sends a request to the server and returns whether it was successful. */
async function get(request: SyncRequest): Promise<boolean> {
  const mode = nextMode;
  nextMode = undefined;
  lastResult = createSyncResult();
  lastResult = await sendRequest(request, mode);
  return isDone(lastResult);
}

/**
 * An entry of the change log: the table (`stable`) and the row ID (`sid`) of the changed row, and the entry's own ID.
 */
type LogEntry = Pick<ChangeLogEntry, 'stable' | 'sid' | 'tableID'>;

/**
 * Compares two entries of the change log. Sorts them by the changed row, with its newest change first, or by the order
 * in which the changes were made.
 */
function sortData(byRow: boolean, one: LogEntry, other: LogEntry): number {
  if (!byRow) return one.tableID - other.tableID;
  const [a, b] = [one, other].map(({ stable, sid }) => `${stable}\n${sid}`) as [string, string];
  return a === b ? other.tableID - one.tableID : a < b ? -1 : 1;
}

/**
 * The app doesn't use these functions yet. Keep them and their names. `get` sends a request, and the functions after it
 * return the results of the last one.
 */
export const externalApi = {
  /** Sets how the next request is sent: whether the user has started it, and whether it includes their changes. */
  setManualSync(isStartedByUser: boolean, includesChanges = false, stop?: 'STOP'): Promise<true> {
    // "alone" sends the request without the pending changes.
    const userRequestMode = includesChanges ? 'withChanges' : 'alone';
    nextMode = isStartedByUser ? userRequestMode : undefined;
    // All requests of one action carry the same ID. "STOP" ends the action.
    return newSyncID(stop);
  },

  get,
  getSyncData: () => (isDone(lastResult) ? { result: true, updates: lastResult.updates } : undefined),
  getErrorMessage: () => lastResult.reason,
  getVRepeatSync: () => lastResult.needsAnotherRequest, // whether there is more to send
  getRecordsSynced: () => lastResult.sentCount,

  // Upload rows, a file or a whole job at once, without the change log.
  sendManual: async (...args: Parameters<typeof sendRows>): Promise<boolean> => isDone(await sendRows(...args)),
  sendRemovalFile: async (_silent: boolean, ...args: Parameters<typeof sendFileRow>): Promise<boolean> =>
    isDone(await sendFileRow(...args)),
  sendRemoval, // uploads a whole job

  lastSync, // the date of the last download of the reference data
  connect: pingServer, // tests the connection
  sendFile: continueFileUpload,
  sortData, // compares two entries of the change log
  forceDetails, // adds the user, their position and their vehicle to the header of a request
};
