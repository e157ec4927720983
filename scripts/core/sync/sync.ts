import { currentRunKind } from './engine/queue';
import { changeJobNumber } from './receiving/renumber';
import { getCodes } from './requests/codeRefresh';
import { collapseSyncList } from './requests/collapse';
import { prepareSyncInventory, sendOneJob, syncGet, updateSyncStatus } from './requests/oneJob';
import { sendFileRow, sendRows } from './requests/sendDirectly';
import { catchSync, finaliseSync, sendPendingChanges, sendRequest, syncCancel } from './requests/sendRequest';
import { createSyncCode } from './requests/syncCode';
import { sendFiles } from './requests/uploadFiles';
import { newSyncID } from './run/syncID';
import { holdBackFiles } from './sending/heldFiles';
import { externalApi } from './sync.external';
import { hasReceivedCodes, loadLastSync } from './wire/lastSync';
import { wrapper } from './wire/request';
import { send } from './wire/send';

export type { Change } from '#database/writing/loggedChange';
export { resetSyncWorkers, runDueTimers, syncWorker } from './requests/timers';
export type { SyncResult, Updates } from './run/syncResult';
export { addWorker } from './wire/addWorker';
export type { SyncRequest, SyncWrapper } from './wire/request';

/**
 * The synchronisation with the office. What the user enters stays in the change log until the office has replied that
 * it has stored it.
 *
 * Most of its tests are in `office/exchange`, because they need the practice office and the screens: `twoPhones` (for
 * merging), `transfer`, `officeErrors`, `screens` and `randomWork`.
 */
export const sync = {
  wrapper,
  sendRequest,
  sendPendingChanges,
  currentRunKind,
  syncCancel,
  catchSync,

  newSyncID,
  finaliseSync,

  load: loadLastSync,
  hasReceivedCodes,

  getCodes,
  syncCode: createSyncCode(sendRequest),
  send,
  sendRows,
  sendFileRow,
  sendFiles,
  holdBackFiles,
  sendOneJob,
  changeJobNumber,
  syncGet,
  prepareSyncInventory,
  updateSyncStatus,
  collapseSyncList,

  ...externalApi,
};
