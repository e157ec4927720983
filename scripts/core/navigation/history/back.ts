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
 * Whether a page creates a report as soon as it opens, because its address contains the report. The back button skips
 * such a page, because it would create the report again.
 */
const createsReport = (address: string): boolean =>
  parseAddress(address).name === 'reports' && address.includes('&report=');

/**
 * Prepares the return to an earlier page of the history. Returns the function that selects the job, the diary entry and
 * the menu again that were selected on this page. Otherwise, the page would show another job than before. Returns
 * undefined if the job is no longer on the device.
 */
async function prepareReturn({ context, restorePageParameters }: VisitedPage): Promise<EnterHandler | undefined> {
  if (!context) return restorePageParameters;
  const { jobNumber, entryId } = context;
  // `current.removal` is the selected job, and `current.diary` the selected diary entry.
  const isStillSelected = jobNumber === current.removal.rnumber && entryId === current.diary.tableID;
  const needsJob = !!jobNumber && !isStillSelected;
  // `getByRp` finds a job by its number, and `getByTid` a diary entry by its row ID.
  const [job] = needsJob ? await removal.getByRp(jobNumber) : [];
  if (needsJob && !job) return undefined;
  const diaryEntries = job && entryId ? await diary.getByTid(entryId) : [];
  return () => {
    if (job) {
      setRemoval(job);
      setDiary(diaryEntries);
    }
    context.restoreMenu();
    restorePageParameters();
    showWorkflow(context.isInWorkflow);
  };
}

/**
 * Opens the previous page of the history. With `shouldReload`, opens the current page again. Skips pages that can't be
 * shown again, for example because their job was deleted. If a customer holds the device, asks for a password first.
 */
async function goBackOrReload(shouldReload: boolean): Promise<void> {
  if (shouldReload) pageHistory.saveContext();
  const visit = currentVisit();
  const visitedPages = [...pageHistory.pages().entries()];
  const candidates = shouldReload ? visitedPages : visitedPages.slice(0, -1);
  for (const [index, page] of candidates.toReversed()) {
    const { address } = page;
    // If the user opens another page meanwhile, `throwIfEnded` throws an error, so that they stay on that page.
    const restore = createsReport(address) ? undefined : await visit.throwIfEnded(prepareReturn(page));
    if (!restore) continue;
    const onEnter = () => {
      pageHistory.truncate(index);
      restore();
    };
    const isReturn = true;
    const open = () => openPage(address, onEnter, isReturn);
    // If a password is needed first, `lockNavigation` asks for it, later calls `open` itself, and returns true.
    const isPasswordNeeded = lockNavigation(open, address);
    if (!isPasswordNeeded) await open();
    return;
  }
}

/** Goes back after a page has done its work, even if a dialog or the busy indicator covers the page. */
export const leavePage = (): Promise<void> => goBackOrReload(false);

/**
 * Does what the back button does while something covers the page: closes the topmost message, dialog or drawer. Nothing
 * happens while the busy indicator is visible. Returns false if nothing covers the page.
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
 * Does what the back button does: closes a dialog if there is one. Otherwise, calls the function that the page has set
 * for the button, or goes back to the previous page. With `shouldReload`, opens the current page again instead.
 */
export function goBack(shouldReload?: unknown): void {
  commitTyping();
  if (closeTopmost()) return;
  const visit = currentVisit();
  const { onBack } = visit.frameOptions;
  // Remove the page's own function, because it only replaces the back button once.
  visit.setBackFunction();
  // Event listeners pass their event as the first argument, so only `true` reloads the page.
  const goToPreviousPage = () => goBackOrReload(shouldReload === true);
  void attempt('back', onBack ?? goToPreviousPage);
}
