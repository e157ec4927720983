import { checkConnection, checkDataConnection } from '#core/sync/wire/connection';
import { getConnection } from '#core/view/dialogs/networkCheck';
import { goBack, leavePage } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './history/pageHistory';
import { restoreHistory } from './history/restore';
import { workflow } from './workflow/workflow';
import { showWorkflow } from './workflow/workflowBar';

/** The one way from page to page, and back. */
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
  getCurrent: pageHistory.current,
  enableRecord,
  checkDataConnection,
  /** While on, each page that opens becomes the point that `restoreHistory` leads back to. */
  get forceRecord(): boolean {
    return restorePoint.isRecording;
  },
  set forceRecord(on: boolean) {
    restorePoint.isRecording = on;
  },
};
