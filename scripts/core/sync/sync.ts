import { forceDetails } from '../session/messageHeader';
import { newSyncID, setManualSync } from './action';
import { getCodes, getImage } from './codeRefresh';
import { collapseSyncList } from './collapse';
import { sendFile } from './fileSeries';
import { catchSync, finaliseSync, get, getDates, syncCancel } from './get';
import { hasSynced, lastSync, load } from './lastSync';
import { sendManual, sendRemoval, sendRemovalFile } from './manual';
import { prepareSyncInventory, sendOneJob, updateSyncStatus } from './oneJob';
import { runningKind } from './queue';
import { wrapper } from './request';
import { results, type SyncResponse } from './results';
import { connect, send } from './send';
import { sortData } from './sending/changes';
import { type CodeReply, codeRequests } from './syncCode';

export { addWorker } from './addWorker';
export type { SyncRequest, SyncWrapper } from './request';
export type { OfficeError, SyncResponse, Updates } from './results';
export type { ChangeRow } from './sending/changes';
export { resetSyncWorkers, syncWorker } from './timers';

/** The codes of one kind, from the office; false when it did not answer, and its own words when it refused. */
const syncCode = codeRequests(async (request): Promise<(SyncResponse & CodeReply) | string | false> => {
  if (await get(wrapper(request))) return results.getSyncData() as SyncResponse & CodeReply;
  const error = results.getErrorMessage();
  return error.startsWith('FALSE') && error;
});

/** The exchange with the office. What was entered stays in the change log until the office has said that it has it. */
export const sync = {
  wrapper,
  get,
  getDates,
  ...results,
  runningKind,
  syncCancel,
  catchSync,

  setManualSync,
  newSyncID,
  finaliseSync,

  load,
  lastSync,
  hasSynced,
  connect,

  getCodes,
  syncCode,
  getImage,
  send,
  sendManual,
  sendRemoval,
  sendRemovalFile,
  sendFile,
  sendOneJob,
  prepareSyncInventory,
  updateSyncStatus,
  collapseSyncList,
  sortData,
  forceDetails,
};
