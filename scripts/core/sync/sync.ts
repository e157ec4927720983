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
 * Most tests of the synchronisation are in `office/exchange`, because they need a simulated server and the screens:
 * `twoPhones` (for merging), `transfer`, `officeErrors`, `screens` and `randomWork`.
 */

/**
 * The synchronisation with the server, which is the office's own system. What the user enters stays in the change log
 * on the device until the server has acknowledged the change.
 */
export const sync = {
  wrapper, // completes a request: adds the company, the login and default values
  sendRequest, // sends one request and returns its result
  sendPendingChanges, // sends the pending changes, in as many requests as it takes
  syncGet, // like `sendPendingChanges`, but also shows the user the reason of a failure
  currentRunKind, // a signal with the kind of the current exchange, such as "FileSync"
  syncCancel, // cancels the current exchange
  catchSync, // handles an error: logs it and hides the busy indicator

  newSyncID, // starts or ends an action of the user, which may take several requests
  finaliseSync, // tells the server that an action of the user is complete

  load: loadLastSync, // reads when the device last downloaded the reference data (settings, staff and so on)
  hasReceivedCodes, // returns whether the device has ever downloaded the reference data
  getCodes, // asks the user, and then downloads all reference data again
  syncCode: createSyncCode(sendRequest), // downloads reference data of one type, such as vehicles

  send, // posts XML
  sendRows, // uploads rows at once, without the change log
  sendFileRow, // uploads one file at once
  sendFiles, // uploads all pending files, such as photos
  holdBackFiles, // delays the upload of files until some work is finished, such as signing a report

  prepareSyncInventory, // adds a job's whole inventory to the change log, if the office wants that
  updateSyncStatus, // marks sent inquiries as pending jobs
  sendOneJob, // prepares a job with the two functions above, and sends its changes
  changeJobNumber, // gives a new job another number, because the server has refused the first one
  collapseSyncList, // removes superseded entries from the change log

  ...externalApi, // functions that the app itself doesn't use
};
