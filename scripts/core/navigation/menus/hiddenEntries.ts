import { isAllowed, splitList } from '#records/codes/codeFilters';
import { createState, current } from '#session/current';
import type { DiaryEntryRow, JobRow, ReferenceRow } from '#session/rows';

/**
 * `type` is the name of the menu that the menu page shows, such as "Jobs". With the `mode` "Daily" or "Client", the
 * page shows the entries as tasks.
 */
export const currentMenu = createState({ type: '', mode: '' });

export interface MenuEntryContext {
  menu?: Partial<ReferenceRow>;
  menuMode?: string;
  /**
   * The job for which the entry would show. The default is the current one. `diary` only counts together with a job.
   */
  removal?: Partial<JobRow>;
  diary?: Partial<DiaryEntryRow>;
}

/**
 * The office lists the actions, such as "UPLIFT", for which the entry is visible, then "HIDE", then those for which it
 * is hidden: "ALL,HIDE,SURVEY" shows the entry for everything but surveys. An empty list shows it for all actions.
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

/** The plain job menu only has questionnaires with "show=true" in their address. The others are tasks of the day. */
function isReviewForTasksOnly({ cprogram: menu = '', ckeyaction: address = '' }: Partial<ReferenceRow>): boolean {
  const lowerCaseAddress = address.toLowerCase();
  const isReview = lowerCaseAddress.startsWith('review.html');
  return menu.toLowerCase() === 'jobs' && isReview && !lowerCaseAddress.includes('show=true');
}

export function isMenuEntryHidden(entryContext: MenuEntryContext, type = currentMenu.type): boolean {
  if (!entryContext.menu) return false;
  const isTask = entryContext.menuMode === 'Daily' || type === 'Daily';
  return isTask ? !isTaskForJob(entryContext) : isReviewForTasksOnly(entryContext.menu);
}
