import { forceDetails } from '#database/map/messageHeader';
import { newSyncID, setManualSync } from './engine/action';
import { runningKind } from './engine/queue';
import { results, type SyncResponse } from './engine/results';
import { getCodes, getImage } from './requests/codeRefresh';
import { collapseSyncList } from './requests/collapse';
import { sendFile } from './requests/fileSeries';
import { catchSync, finaliseSync, get, getDates, syncCancel } from './requests/get';
import { sendManual, sendRemoval, sendRemovalFile } from './requests/manual';
import { prepareSyncInventory, sendOneJob, syncGet, updateSyncStatus } from './requests/oneJob';
import { type CodeReply, codeRequests } from './requests/syncCode';
import { sortData } from './sending/changes';
import { hasSynced, lastSync, load } from './wire/lastSync';
import { wrapper } from './wire/request';
import { connect, send } from './wire/send';

export type { OfficeError, SyncResponse, Updates } from './engine/results';
export { resetSyncWorkers, syncWorker } from './requests/timers';
export type { ChangeRow } from './sending/changes';
export { addWorker } from './wire/addWorker';
export type { SyncRequest, SyncWrapper } from './wire/request';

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
  syncGet,
  prepareSyncInventory,
  updateSyncStatus,
  collapseSyncList,
  sortData,
  forceDetails,
};
