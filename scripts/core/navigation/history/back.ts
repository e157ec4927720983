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

/** A report that runs as soon as it is opened: going back must not run it again. */
const runsReport = (address: string): boolean =>
  parseAddress(address).name === 'reports' && address.includes('&report=');

/** Reads what a page was about, and answers the step that puts it back; nothing when its job has left the device. */
async function prepare({ context, restoreSubject }: VisitedPage): Promise<EnterHandler | undefined> {
  if (!context) return restoreSubject;
  const isOther = !!context.job && (context.job !== current.removal.rnumber || context.entry !== current.diary.tableID);
  const [job] = isOther ? await removal.getByRp(context.job) : [];
  if (isOther && !job) return undefined;
  const entries = job && context.entry ? await diary.getByTid(context.entry) : [];
  return () => {
    if (job) setRemoval(job);
    if (job) setDiary(entries);
    context.restoreNotes();
    restoreSubject();
    showWorkflow(context.isStep);
  };
}

async function goBackInHistory(again: boolean): Promise<void> {
  if (again) pageHistory.saveContext();
  const visit = currentVisit();
  const steps = [...pageHistory.pages().entries()].slice(0, again ? undefined : -1);
  for (const [position, step] of steps.toReversed()) {
    const { address } = step;
    const restore = runsReport(address) ? undefined : await visit.throwIfEnded(prepare(step));
    if (!restore) continue;
    const open = () => openPage(address, () => [pageHistory.truncate(position), restore()], true);
    if (!lockNavigation(open, address)) await open();
    return;
  }
}

/** For a page that has done its work: it is left although a dialog or the busy indicator stands above it. */
export const leavePage = (): Promise<void> => goBackInHistory(false);

/** What stands above the page takes the press, the topmost first. Answers whether anything did. */
function closeTopmost(): boolean {
  if (message.isOpen()) message.back();
  else if (spinner.isSpinning()) return true;
  else if (modals.isOpen()) modals.back();
  else if (shell.drawerOpen) shell.drawerOpen = false;
  else return false;
  return true;
}

/** The back button; with `true`, the page on screen opens again. */
export function goBack(again?: unknown): void {
  commitTyping();
  if (closeTopmost()) return;
  const visit = currentVisit();
  const once = visit.frameOptions.onBack;
  visit.setBackFunction();
  void attempt('back', once ?? (() => goBackInHistory(again === true)));
}
