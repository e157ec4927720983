import { runningKind } from './engine/queue';
import { changeNumber } from './receiving/renumber';
import { ask, askAll, catchSync, finaliseSync, syncCancel } from './requests/ask';
import { getCodes } from './requests/codeRefresh';
import { collapseSyncList } from './requests/collapse';
import { sendFiles } from './requests/fileSeries';
import { sendFileRow, sendRows } from './requests/manual';
import { prepareSyncInventory, sendOneJob, syncGet, updateSyncStatus } from './requests/oneJob';
import { codeRequests } from './requests/syncCode';
import { newSyncID } from './run/action';
import { holdFiles } from './sending/unfinished';
import { offered } from './sync.offered';
import { hasSynced, load } from './wire/lastSync';
import { wrapper } from './wire/request';
import { send } from './wire/send';

export { beginWhatIsDue, resetSyncWorkers, syncWorker } from './requests/timers';
export type { Answer, Updates } from './run/answer';
export type { ChangeRow } from './sending/changes';
export { addWorker } from './wire/addWorker';
export type { SyncRequest, SyncWrapper } from './wire/request';

/** The exchange with the office. What was entered stays in the change log until the office has said that it has it. */
export const sync = {
  wrapper,
  ask,
  askAll,
  runningKind,
  syncCancel,
  catchSync,

  newSyncID,
  finaliseSync,

  load,
  hasSynced,

  getCodes,
  syncCode: codeRequests(ask),
  send,
  sendRows,
  sendFileRow,
  sendFiles,
  holdFiles,
  sendOneJob,
  changeNumber,
  syncGet,
  prepareSyncInventory,
  updateSyncStatus,
  collapseSyncList,

  ...offered,
};
