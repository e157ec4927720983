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
  checkConnection, // returns whether the device can synchronise
  getConnection, // returns the type of the network, such as "wifi"
  // The app doesn't use these functions yet. Keep them and their names.
  getCurrent: pageHistory.currentAddress,
  enableRecord, // starts or stops recording the page to which `restoreHistory` returns
  checkDataConnection, // returns whether the server can reach its database
  /** While this is true, each page that opens becomes the one to which `restoreHistory` returns. */
  get forceRecord(): boolean {
    return restorePoint.isAtDayWork;
  },
  set forceRecord(isAtDayWork: boolean) {
    restorePoint.isAtDayWork = isAtDayWork;
  },
};
