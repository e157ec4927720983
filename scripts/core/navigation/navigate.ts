import { checkConnection, checkDataConnection } from '#core/sync/wire/connection';
import { getConnection } from '#core/view/dialogs/networkCheck';
import { goBack, leavePage } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './history/pageHistory';
import { restoreHistory } from './history/restore';
import { workflow } from './workflow/workflow';
import { showWorkflow } from './workflow/workflowBar';

/** Opens pages, goes back, and leads through the tasks of the day. Pages use this object for all of it. */
export const navigate = {
  toPage,
  toPageWith,
  goBack,
  leavePage,
  replaceAddress: pageHistory.replaceAddress,
  clearHistory,
  restoreHistory,
  lockNavigation,
  ...workflow,
  showWorkflow,
  checkConnection,
  getConnection,
  // Offered by name; the app itself has no caller.
  getCurrent: pageHistory.currentAddress,
  enableRecord,
  checkDataConnection,
  /** While this is true, `restoreHistory` returns to the page that was opened last. */
  get forceRecord(): boolean {
    return restorePoint.isRecording;
  },
  set forceRecord(isRecording: boolean) {
    restorePoint.isRecording = isRecording;
  },
};
