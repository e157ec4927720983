import { checkConnection, checkDataConnection } from '#core/sync/wire/connection';
import { getConnection } from '#core/view/dialogs/networkCheck';
import { goBack, leavePage } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './history/pageHistory';
import { restoreHistory } from './history/restore';
import { workflow } from './workflow/workflow';
import { showWorkflow } from './workflow/workflowBar';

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
  // The app doesn't use these functions yet. Keep them and their names.
  getCurrent: pageHistory.currentAddress,
  enableRecord,
  checkDataConnection,
  get forceRecord(): boolean {
    return restorePoint.isAtDayWork;
  },
  set forceRecord(isAtDayWork: boolean) {
    restorePoint.isAtDayWork = isAtDayWork;
  },
};
