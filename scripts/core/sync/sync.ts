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

/*
 * docs/sync.md describes the synchronisation. Most of its tests are in `office/exchange`, because they need a simulated
 * server and the screens.
 */

export const sync = {
  wrapper, // adds the company, the login and default values to a request
  sendRequest,
  sendPendingChanges, // repeats `sendRequest` if not all changes fit into one request
  syncGet, // like `sendPendingChanges`, but also shows the user the reason of a failure
  currentRunKind,
  syncCancel,
  catchSync,

  newSyncID, // starts or ends an action of the user, which may take several requests
  finaliseSync, // tells the server that the action is complete

  load: loadLastSync, // reads when the device last downloaded the reference data
  hasReceivedCodes,
  getCodes, // asks the user, and then downloads all reference data again
  syncCode: createSyncCode(sendRequest), // downloads reference data of one type, such as vehicles

  send, // posts XML
  sendRows, // uploads rows at once, without the change log
  sendFileRow, // does the same with one file
  sendFiles, // uploads all pending files
  holdBackFiles, // delays the upload of files until some work is finished, such as signing a report

  prepareSyncInventory, // adds a job's whole inventory to the change log, if the office wants that
  updateSyncStatus, // marks sent inquiries as pending jobs
  sendOneJob, // prepares a job with the two functions above, and sends its changes
  changeJobNumber,
  collapseSyncList, // removes superseded entries from the change log

  ...externalApi,
};
