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

/** The back button skips a page whose address contains a report, because the page would create the report again. */
const createsReport = (address: string): boolean =>
  parseAddress(address).name === 'reports' && address.includes('&report=');

/** Returns undefined if the job of the page is no longer on the device. */
async function prepareReturn({ context, restorePageParameters }: VisitedPage): Promise<EnterHandler | undefined> {
  if (!context) return restorePageParameters;
  const { jobNumber, entryId } = context;
  const isStillSelected = jobNumber === current.removal.rnumber && entryId === current.diary.tableID;
  const needsJob = !!jobNumber && !isStillSelected;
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

/** Skips pages that can't be shown again, for example because their job was deleted. */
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
    const isPasswordNeeded = lockNavigation(open, address);
    if (!isPasswordNeeded) await open();
    return;
  }
}

/** Goes back after a page has done its work, even if a dialog or the busy indicator covers the page. */
export const leavePage = (): Promise<void> => goBackOrReload(false);

/** Returns false if nothing covers the page. While the busy indicator is visible, nothing happens. */
function closeTopmost(): boolean {
  if (message.isOpen()) message.back();
  else if (spinner.isSpinning()) return true;
  else if (modals.isOpen()) modals.back();
  else if (shell.isDrawerOpen) shell.isDrawerOpen = false;
  else return false;
  return true;
}

/** Does what the back button does. With `shouldReload`, opens the current page again instead of the previous one. */
export function goBack(shouldReload?: unknown): void {
  commitTyping();
  if (closeTopmost()) return;
  const visit = currentVisit();
  const { onBack } = visit.frameOptions;
  // The function of the page only replaces the back button once.
  visit.setBackFunction();
  // Event listeners pass their event as the first argument, so only `true` reloads the page.
  const goToPreviousPage = () => goBackOrReload(shouldReload === true);
  void attempt('back', onBack ?? goToPreviousPage);
}
