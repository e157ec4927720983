import { isAllowed, splitList } from '#records/codes/codeFilters';
import { createState, current } from '#session/current';
import type { CodeRow, DiaryRow, RemovalRow } from '#session/rows';

/**
 * The menu that the menu page shows. `type` is the name of the menu, such as "Jobs". `mode` says how it is drawn:
 * "Daily" draws the entries as tasks.
 */
export const currentMenu = createState({ type: '', mode: '' });

export interface MenuEntryContext {
  menu?: Partial<CodeRow>;
  menuMode?: string;
  /** The job for which the entry would show, and its diary entry. The default is the current job. */
  removal?: Partial<RemovalRow>;
  diary?: Partial<DiaryRow>;
}

/**
 * Whether a menu entry shows for an action of the diary, such as "UPLIFT". The office lists the actions that show the
 * entry, then "HIDE", then those that don't: "ALL,HIDE,SURVEY" shows it for all but surveys. An empty list shows it for
 * all.
 */
function showsForAction(list: string | undefined, action: string): boolean {
  const actions = splitList(list?.toUpperCase());
  const hideIndex = actions.includes('HIDE') ? actions.indexOf('HIDE') : actions.length;
  const shownActions = actions.slice(0, hideIndex);
  const hiddenActions = actions.slice(hideIndex + 1);
  const includesAction = (part: string[]) => part.includes(action) || part.includes('ALL');
  return !action || ((!shownActions.length || includesAction(shownActions)) && !includesAction(hiddenActions));
}

/**
 * Whether a menu entry is a task for the job and the diary entry at hand. The office can limit an entry to branches,
 * job types and actions. Without a job, the user's own branch counts.
 */
function isTaskForJob({ menu, removal, diary }: MenuEntryContext): boolean {
  const job = removal ?? current.removal;
  const entry = (removal && diary) || current.diary;
  const hasJob = !!removal || !!job.rnumber;
  const branch = hasJob ? job.rbrch : current.user.cbranch;
  const jobType = (hasJob && job.rtype) || '';
  const action = (entry.ddkeyaction || entry.ddtype || '').toUpperCase();
  return (
    menu?.cdefault?.toUpperCase() !== 'HEADING' &&
    (!branch || isAllowed(menu?.cbranches, branch)) &&
    isAllowed(menu?.cdomtypes, jobType) &&
    !splitList(menu?.cextypes).includes(jobType) &&
    showsForAction(menu?.cjobtypes, action)
  );
}

/**
 * Whether the entry is a questionnaire that only shows among the tasks of the day. The plain job menu hides it, unless
 * its address has "show=true".
 */
function isReviewForTasksOnly({ cprogram: menu = '', ckeyaction = '' }: Partial<CodeRow>): boolean {
  const target = ckeyaction.toLowerCase();
  return menu.toLowerCase() === 'jobs' && target.startsWith('review.html') && !target.includes('show=true');
}

/** Whether a menu hides an entry, because the entry doesn't suit the job or the work of the day. */
export function isMenuEntryHidden(test: MenuEntryContext, type = currentMenu.type): boolean {
  if (!test.menu) return false;
  const isTask = test.menuMode === 'Daily' || type === 'Daily';
  return isTask ? !isTaskForJob(test) : isReviewForTasksOnly(test.menu);
}
