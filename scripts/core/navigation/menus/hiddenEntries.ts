import { isAllowed, splitList } from '#records/codes/codeFilters';
import { createState, current } from '#session/current';
import type { CodeRow, DiaryRow, RemovalRow } from '#session/rows';

/** The menu on the menu screen: the program of its codes, and the mode that says how they are drawn. */
export const currentMenu = createState({ type: '', mode: '' });

export interface EntryContext {
  menu?: Partial<CodeRow>;
  menuMode?: string;
  /** The job to test for, with its diary entry; the current ones when there is none. */
  removal?: Partial<RemovalRow>;
  diary?: Partial<DiaryRow>;
}

/** The diary actions before "HIDE" see an entry, those behind it don't; "ALL" stands for every action. */
function suitsAction(list: string | undefined, action: string): boolean {
  const all = splitList(list?.toUpperCase());
  const hide = all.includes('HIDE') ? all.indexOf('HIDE') : all.length;
  const shown = all.slice(0, hide);
  const isIn = (part: string[]) => part.includes(action) || part.includes('ALL');
  return !action || ((!shown.length || isIn(shown)) && !isIn(all.slice(hide + 1)));
}

function suitsDay({ menu, removal, diary }: EntryContext): boolean {
  const job = removal ?? current.removal;
  const entry = (removal && diary) || current.diary;
  const hasJob = !!removal || !!job.rnumber;
  const branch = hasJob ? job.rbrch : current.user.cbranch;
  const type = (hasJob && job.rtype) || '';
  return (
    menu?.cdefault?.toUpperCase() !== 'HEADING' &&
    (!branch || isAllowed(menu?.cbranches, branch)) &&
    isAllowed(menu?.cdomtypes, type) &&
    !splitList(menu?.cextypes).includes(type) &&
    suitsAction(menu?.cjobtypes, (entry.ddkeyaction || entry.ddtype || '').toUpperCase())
  );
}

/** Outside the day's work the job menu keeps its questionnaires to itself, but for those that ask to be shown. */
function isHiddenReview({ cprogram = '', ckeyaction = '' }: Partial<CodeRow>): boolean {
  const target = ckeyaction.toLowerCase();
  return cprogram.toLowerCase() === 'jobs' && target.startsWith('review.html') && !target.includes('show=true');
}

/** Whether a menu entry is to be hidden, for the job and the work at hand. */
export function isEntryHidden(test: EntryContext, type = currentMenu.type): boolean {
  if (!test.menu) return false;
  return test.menuMode === 'Daily' || type === 'Daily' ? !suitsDay(test) : isHiddenReview(test.menu);
}
