import { shell } from '#core/view/shell/shellState';
import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { setTitle } from './titles';
import { clearHistory, enableRecord, restorePoint } from './visited';

function resume(title: string): void {
  shell.restore = false;
  restorePoint.length = undefined;
  enableRecord(true);
  setTitle(title, true);
  showWorkflow(true);
}

/**
 * Goes back to where the day's work was left for a detour; answers whether there is such a place.
 * `prepare` runs only when nothing holds the user back.
 */
export function restoreHistory(prepare?: () => Promise<unknown>): boolean {
  const { length, address, title } = restorePoint;
  if (length === undefined || !address) {
    resume(title);
    return false;
  }
  const open = async () => {
    await prepare?.();
    if (await openPage(address, clearHistory)) resume(title);
  };
  if (!lockNavigation(open, address)) void open();
  return true;
}
