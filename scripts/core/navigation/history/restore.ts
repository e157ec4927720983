import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './pageHistory';

/** Continues the day's work: shows the workflow bar, and records the restore point again. */
function resumeWorkflow(): void {
  restorePoint.length = undefined;
  enableRecord(true);
  showWorkflow(true);
}

/**
 * Returns to the page of the day's work that the user has left, for example through the drawer. `prepare` is called
 * before the page opens, but not if the user has to enter a password and cancels. Returns false if there is no such
 * page.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { length, address } = restorePoint;
  if (length === undefined || !address) {
    resumeWorkflow();
    return false;
  }
  const open = async () => {
    await prepare?.();
    const visitedPage = pageHistory.pages().findLast((page) => page.address === address);
    const onEnter = () => {
      visitedPage?.restoreSubject();
      clearHistory();
    };
    if (await openPage(address, onEnter)) resumeWorkflow();
  };
  if (!lockNavigation(open, address)) void open();
  return true;
}
