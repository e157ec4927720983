import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { clearHistory, enableRecord, pageHistory, restorePoint } from './pageHistory';

function resume(): void {
  restorePoint.length = undefined;
  enableRecord(true);
  showWorkflow(true);
}

/**
 * Goes back to where the day's work was left for a detour; answers whether there is such a place.
 * `prepare` runs only when nothing holds the user back.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { length, address } = restorePoint;
  if (length === undefined || !address) {
    resume();
    return false;
  }
  const open = async () => {
    await prepare?.();
    const step = pageHistory.pages().findLast((one) => one.address === address);
    const entering = () => {
      step?.restoreSubject();
      clearHistory();
    };
    if (await openPage(address, entering)) resume();
  };
  if (!lockNavigation(open, address)) void open();
  return true;
}
