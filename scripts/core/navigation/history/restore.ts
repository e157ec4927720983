import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './pageHistory';

function resumeWorkflow(): void {
  restorePoint.historyLength = undefined;
  enableRecord(true);
  showWorkflow(true);
}

/**
 * Opens the restore point and continues the day's work. Clears the history, so that the back button doesn't lead to the
 * pages that the user has visited in between. Returns false if there is no restore point.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { historyLength, address } = restorePoint;
  const hasRestorePoint = historyLength !== undefined && address !== '';
  if (!hasRestorePoint) {
    resumeWorkflow();
    return false;
  }
  const openRestorePoint = async () => {
    await prepare?.();
    const visitedPage = pageHistory.pages().findLast((page) => page.address === address);
    const onEnter = () => {
      visitedPage?.restorePageParameters();
      clearHistory();
    };
    if (await openPage(address, onEnter)) resumeWorkflow();
  };
  const isPasswordNeeded = lockNavigation(openRestorePoint, address);
  if (!isPasswordNeeded) void openRestorePoint();
  return true;
}
