import { isAllowed, splitList } from '#records/codes/codeFilters';
import { createState, current } from '#session/current';
import type { DiaryEntryRow, JobRow, ReferenceRow } from '#session/rows';

/**
 * The menu that the menu page shows. `type` is the name of the menu, such as "Jobs". `mode` says how it is drawn:
 * "Daily" draws the entries as tasks.
 */
export const currentMenu = createState({ type: '', mode: '' });

export interface MenuEntryContext {
  /** The menu entry, as a row of the reference data. */
  menu?: Partial<ReferenceRow>;
  menuMode?: string;
  /** The job for which the entry would show, and its diary entry. The default is the current job. */
  removal?: Partial<JobRow>;
  diary?: Partial<DiaryEntryRow>;
}

/**
 * Whether a menu shows an entry for the current kind of work, such as "UPLIFT". In the office's list, actions for which
 * the entry is visible come first, then "HIDE", then actions for which it is hidden: "ALL,HIDE,SURVEY" shows the entry
 * for everything but surveys. An empty list shows it for all actions.
 */
function isVisibleForAction(list: string | undefined, action: string): boolean {
  if (!action) return true;
  const actions = splitList(list?.toUpperCase());
  const hideIndex = actions.includes('HIDE') ? actions.indexOf('HIDE') : actions.length;
  const visibleActions = actions.slice(0, hideIndex);
  const hiddenActions = actions.slice(hideIndex + 1);
  const includesAction = (part: string[]) => part.includes(action) || part.includes('ALL');
  const isVisible = !visibleActions.length || includesAction(visibleActions);
  return isVisible && !includesAction(hiddenActions);
}

/**
 * Whether a menu entry is a task for a job and its diary entry. The office can limit the entry to some branches, types
 * of jobs and actions, such as "UPLIFT". `removal` is the job, and `diary` its diary entry. By default, both are the
 * current ones. Without any job, the branch of the user counts.
 */
function isTaskForJob({ menu = {}, removal, diary }: MenuEntryContext): boolean {
  const job = removal ?? current.removal;
  const diaryEntry = (removal && diary) || current.diary;
  const hasJob = !!removal || !!job.rnumber;
  const branch = hasJob ? job.rbrch : current.user.cbranch;
  const jobType = (hasJob && job.rtype) || '';
  const action = (diaryEntry.ddkeyaction || diaryEntry.ddtype || '').toUpperCase();

  const { cdefault: entryKind, cbranches: branches, cjobtypes: actions } = menu;
  const { cdomtypes: allowedTypes, cextypes: excludedTypes } = menu;
  const isHeading = entryKind?.toUpperCase() === 'HEADING';
  const isForBranch = !branch || isAllowed(branches, branch);
  const isForJobType = isAllowed(allowedTypes, jobType) && !splitList(excludedTypes).includes(jobType);
  return !isHeading && isForBranch && isForJobType && isVisibleForAction(actions, action);
}

/**
 * Whether a menu entry opens a questionnaire that only belongs to the tasks of the day. The plain job menu hides such
 * an entry, unless its address contains "show=true".
 */
function isReviewForTasksOnly({ cprogram: menu = '', ckeyaction: address = '' }: Partial<ReferenceRow>): boolean {
  const lowerCaseAddress = address.toLowerCase();
  const isReview = lowerCaseAddress.startsWith('review.html');
  return menu.toLowerCase() === 'jobs' && isReview && !lowerCaseAddress.includes('show=true');
}

/** Whether a menu hides an entry that isn't meant for the current job or for today's work. */
export function isMenuEntryHidden(entryContext: MenuEntryContext, type = currentMenu.type): boolean {
  if (!entryContext.menu) return false;
  const isTask = entryContext.menuMode === 'Daily' || type === 'Daily';
  return isTask ? !isTaskForJob(entryContext) : isReviewForTasksOnly(entryContext.menu);
}
