import { forceDetails } from '#database/map/requestHeader';
import { sendFileRow, sendRemoval, sendRows } from './requests/manual';
import { sendRequest } from './requests/sendRequest';
import { sendFile } from './requests/uploadFiles';
import type { SyncMode } from './run/run';
import { newSyncID } from './run/syncID';
import { createSyncResult, type SyncResult } from './run/syncResult';
import { sortData } from './sending/changes';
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
