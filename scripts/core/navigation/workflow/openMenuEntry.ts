import { parseAddress } from '#core/view/pages/address';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { ReferenceRow } from '#session/rows';
import type { MenuEntry } from '../menus/menuEntries';
import { openMenuTarget, parseMenuTarget } from '../menus/targets';
import { loadDayTasks, STARTED } from './dayTasks';
import { rememberMenuEntry } from './workflowSteps';

/**
 * Returns the target that a menu entry opens, such as the page "jobSummary.html". Among the tasks of the day, a setting
 * can replace this summary by that of the diary entry.
 */
function targetOf({ ckeyaction: target }: ReferenceRow): string {
  const isReplaced =
    target === 'jobSummary.html' && bb.get('MenuMode') === 'Daily' && isSettingOn('DiarySummaryDailyMenu');
  return isReplaced ? 'diarySummary.html' : target;
}

/** Marks today's task of a menu entry as started. Once the task is finished, the states in the menus are updated. */
function startTask({ ccode: menuCode, cprogram: menu }: ReferenceRow): void {
  const today = dates.toDefault(dates.workDay());
  void remcost.updateTask(menuCode, today, STARTED, loadDayTasks, menu);
}

interface OpenOptions {
  event?: Event;
  /** Whether the user returns to the task with "< Previous". A finished task then stays finished. */
  isReturn?: boolean;
}

/**
 * Opens the page of a menu entry, after a tap in a menu or on "Next >". Marks the task of the entry as started, but
 * only once the page really opens, because the user may have to enter a password first.
 */
export function openMenuEntry(entry: MenuEntry, { event, isReturn }: OpenOptions = {}): Promise<boolean> {
  const { menuRow, title, state } = entry;
  const { cprogram: menu, cdefault: submenu } = menuRow;
  const target = targetOf(menuRow);
  const { kind } = parseMenuTarget(target);
  // Pages show the title of the entry. Only a submenu shows its own name.
  const needsTitle = kind === 'page' && parseAddress(target).name !== 'menu';
  // An operation such as "logout()" doesn't open a page, so `onEnter` isn't called.
  if (kind === 'operation') rememberMenuEntry(entry);
  return openMenuTarget(target, {
    title,
    event,
    submenu,
    query: needsTitle ? { settitle: title, submenu } : undefined,
    onEnter() {
      rememberMenuEntry(entry);
      if (kind !== 'page') return;
      const isInTasksOfDay = bb.get('MenuMode') === 'Daily';
      if (!isInTasksOfDay) {
        bb.set('NavTitle', menu === 'Daily' ? 'Today' : menu);
        bb.set('MenuMode', menu);
      }
      const staysFinished = isReturn && state === 'Finished';
      if (!staysFinished) startTask(menuRow);
    },
  });
}
