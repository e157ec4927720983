import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './pageHistory';

/**
 * Continues the day's work: shows the bar with "< Previous" and "Next >". From now on, each page that opens becomes the
 * one to which the user can return (the restore point).
 */
function resumeWorkflow(): void {
  restorePoint.historyLength = undefined;
  enableRecord(true);
  showWorkflow(true);
}

/**
 * Returns to the page of the day's work from which the user has opened something else, for example through the drawer.
 * Then clears the history, so that the back button doesn't lead to the pages that they have visited in between.
 *
 * `prepare` is called before the page opens. Returns false if there is no page to return to. If a customer holds the
 * device, the crew has to enter a password first.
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
  // If a password is needed first, `lockNavigation` asks for it, later calls the function itself, and returns true.
  const isPasswordNeeded = lockNavigation(openRestorePoint, address);
  if (!isPasswordNeeded) void openRestorePoint();
  return true;
}
