import { checkConnection, checkDataConnection } from '#core/sync/wire/connection';
import { getConnection } from '#core/view/dialogs/networkCheck';
import { goBack, leavePage } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './history/pageHistory';
import { restoreHistory } from './history/restore';
import { workflow } from './workflow/workflow';
import { showWorkflow } from './workflow/workflowBar';

/** Navigation between pages: opens a page by its address, goes back, and leads from one task of the day to the next. */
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
  // Public API. The app itself doesn't use the rest.
  getCurrent: pageHistory.currentAddress,
  enableRecord,
  checkDataConnection,
  /** While this is true, each page that opens becomes the one to which `restoreHistory` returns. */
  get forceRecord(): boolean {
    return restorePoint.isRecording;
  },
  set forceRecord(isRecording: boolean) {
    restorePoint.isRecording = isRecording;
  },
};
