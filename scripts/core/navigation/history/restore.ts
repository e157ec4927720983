import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './pageHistory';

/** Continues the day's work: shows the workflow bar, and records the restore point again. */
function resumeWorkflow(): void {
  restorePoint.historyLength = undefined;
  enableRecord(true);
  showWorkflow(true);
}

/**
 * Returns to the page of the day's work that the user has left, for example through the drawer. `prepare` is called
 * before the page opens, but not if the user has to enter a password and cancels. Returns false if there is no such
 * page.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { historyLength, address } = restorePoint;
  if (historyLength === undefined || !address) {
    resumeWorkflow();
    return false;
  }
  const open = async () => {
    await prepare?.();
    const visitedPage = pageHistory.pages().findLast((page) => page.address === address);
    const onEnter = () => {
      visitedPage?.restorePageParameters();
      clearHistory();
    };
    if (await openPage(address, onEnter)) resumeWorkflow();
  };
  if (!lockNavigation(open, address)) void open();
  return true;
}
