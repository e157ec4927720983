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
 * An older interface of `sendRequest`: the caller first sets the mode of the next request with `setManualSync`, then
 * sends the request with `get`, and then asks for its results.
 */

const isDone = ({ outcome }: SyncResult): boolean => outcome === 'done';

let nextMode: UserRequestMode | undefined;
let lastResult = createSyncResult();

async function get(request: SyncRequest): Promise<boolean> {
  const mode = nextMode;
  nextMode = undefined;
  lastResult = createSyncResult();
  lastResult = await sendRequest(request, mode);
  return isDone(lastResult);
}

type LogEntry = Pick<ChangeLogEntry, 'stable' | 'sid' | 'tableID'>;

/** Sorts by the changed row, with its newest change first, or by the order in which the changes were made. */
function sortData(byRow: boolean, one: LogEntry, other: LogEntry): number {
  if (!byRow) return one.tableID - other.tableID;
  const [a, b] = [one, other].map(({ stable, sid }) => `${stable}\n${sid}`) as [string, string];
  return a === b ? other.tableID - one.tableID : a < b ? -1 : 1;
}

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  setManualSync(isStartedByUser: boolean, includesChanges = false, stop?: 'STOP'): Promise<true> {
    const userRequestMode = includesChanges ? 'withChanges' : 'alone';
    nextMode = isStartedByUser ? userRequestMode : undefined;
    return newSyncID(stop);
  },

  get,
  getSyncData: () => (isDone(lastResult) ? { result: true, updates: lastResult.updates } : undefined),
  getErrorMessage: () => lastResult.reason,
  getVRepeatSync: () => lastResult.needsAnotherRequest,
  getRecordsSynced: () => lastResult.sentCount,

  // These upload rows, a file or a whole job at once, without the change log.
  sendManual: async (...args: Parameters<typeof sendRows>): Promise<boolean> => isDone(await sendRows(...args)),
  sendRemovalFile: async (_silent: boolean, ...args: Parameters<typeof sendFileRow>): Promise<boolean> =>
    isDone(await sendFileRow(...args)),
  sendRemoval,

  lastSync, // the date of the last download of the reference data
  connect: pingServer,
  sendFile: continueFileUpload,
  sortData,
  forceDetails,
};
