import { checkConnection, checkDataConnection } from '#core/sync/requests/connection';
import { getConnection } from '#core/view/layers/networkCheck';
import { goBack, leavePage } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { restoreHistory } from './history/restore';
import { clearHistory, enableRecord, restorePoint, visited } from './history/visited';
import { workflow } from './workflow/workflow';
import { showWorkflow } from './workflow/workflowBar';

/** The one way from page to page, and back. */
export const navigate = {
  toPage,
  toPageWith,
  goBack,
  leavePage,
  getCurrent: visited.current,
  settle: visited.settle,
  clearHistory,
  restoreHistory,
  enableRecord,
  lockNavigation,
  ...workflow,
  showWorkflow,
  checkConnection,
  checkDataConnection,
  getConnection,
  /** While on, each page that opens becomes the point that `restoreHistory` leads back to. */
  get forceRecord(): boolean {
    return restorePoint.recording;
  },
  set forceRecord(on: boolean) {
    restorePoint.recording = on;
  },
};
