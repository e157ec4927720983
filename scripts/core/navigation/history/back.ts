import { commitTyping } from '#core/view/controls/typing';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { parseAddress } from '#core/view/pages/address';
import { currentVisit } from '#core/view/pages/visit';
import { shell } from '#core/view/shell/shellState';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { current, setDiary, setRemoval } from '#session/current';
import { showWorkflow } from '../workflow/workflowBar';
import { lockNavigation } from './clientLock';
import { type EnterHandler, openPage } from './openPage';
import { pageHistory, type VisitedPage } from './pageHistory';

/**
 * Whether the address names a report, which is then created as soon as the page opens. Going back skips such a page,
 * because it would create the report again.
 */
const createsReport = (address: string): boolean =>
  parseAddress(address).name === 'reports' && address.includes('&report=');

/**
 * Returns the function that restores the job, the diary entry and the menu of an earlier page, so that it shows the
 * same as before. Returns undefined if the job is no longer on the device.
 */
async function createRestoreHandler({
  context,
  restorePageParameters,
}: VisitedPage): Promise<EnterHandler | undefined> {
  if (!context) return restorePageParameters;
  const { jobNumber, entryId } = context;
  const hasJobOrEntryChanged =
    !!jobNumber && (jobNumber !== current.removal.rnumber || entryId !== current.diary.tableID);
  const [job] = hasJobOrEntryChanged ? await removal.getByRp(jobNumber) : [];
  if (hasJobOrEntryChanged && !job) return undefined;
  const entries = job && entryId ? await diary.getByTid(entryId) : [];
  return () => {
    if (job) setRemoval(job);
    if (job) setDiary(entries);
    context.restoreMenu();
    restorePageParameters();
    showWorkflow(context.isInWorkflow);
  };
}

/**
 * Opens the previous page of the history, or the current page again with `shouldReload`. Skips pages that can't be
 * shown again, for example because their job was deleted. Asks for the password if the device is with a customer.
 */
async function goBackInHistory(shouldReload: boolean): Promise<void> {
  if (shouldReload) pageHistory.saveContext();
  const visit = currentVisit();
  const candidates = [...pageHistory.pages().entries()].slice(0, shouldReload ? undefined : -1);
  for (const [index, page] of candidates.toReversed()) {
    const { address } = page;
    const restore = createsReport(address) ? undefined : await visit.throwIfEnded(createRestoreHandler(page));
    if (!restore) continue;
    const onEnter = () => {
      pageHistory.truncate(index);
      restore();
    };
    const open = () => openPage(address, onEnter, true);
    if (!lockNavigation(open, address)) await open();
    return;
  }
}

/** Goes back after a page has done its work, even if a dialog or the busy indicator covers the page. */
export const leavePage = (): Promise<void> => goBackInHistory(false);

/**
 * Closes the topmost dialog, or the drawer. While the busy indicator covers the page, the back button has no effect.
 * Returns false if nothing covers the page.
 */
function closeTopmost(): boolean {
  if (message.isOpen()) message.back();
  else if (spinner.isSpinning()) return true;
  else if (modals.isOpen()) modals.back();
  else if (shell.isDrawerOpen) shell.isDrawerOpen = false;
  else return false;
  return true;
}

/**
 * Does what the back button does: closes a dialog, or calls the function that the page has set for it, or goes back to
 * the previous page. With `true`, the current page opens again instead.
 */
export function goBack(shouldReload?: unknown): void {
  commitTyping();
  if (closeTopmost()) return;
  const visit = currentVisit();
  const { onBack } = visit.frameOptions;
  // The page's own function applies only once.
  visit.setBackFunction();
  void attempt('back', onBack ?? (() => goBackInHistory(shouldReload === true)));
}
