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
 * Returns to the page of the day's work from which the user has opened something else, for example through the drawer.
 * `prepare` is called before the page opens. Returns false if there is no page to return to. If a customer holds the
 * device, asks for a password first.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { historyLength, address } = restorePoint;
  const hasRestorePoint = historyLength !== undefined && address !== '';
  if (!hasRestorePoint) {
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
  // If a password is needed, `lockNavigation` opens the page once the user has entered it.
  const isPasswordNeeded = lockNavigation(open, address);
  if (!isPasswordNeeded) void open();
  return true;
}
