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

function targetOf({ ckeyaction: target }: ReferenceRow): string {
  const isReplaced =
    target === 'jobSummary.html' && bb.get('MenuMode') === 'Daily' && isSettingOn('DiarySummaryDailyMenu');
  return isReplaced ? 'diarySummary.html' : target;
}

/** Once the task is finished, `loadDayTasks` updates the states in the menus. */
function startTask({ ccode: menuCode, cprogram: menu }: ReferenceRow): void {
  const today = dates.toDefault(dates.workDay());
  void remcost.updateTask(menuCode, today, STARTED, loadDayTasks, menu);
}

interface OpenOptions {
  event?: Event;
  /** The user returns to the task with "< Previous". A finished task then stays finished. */
  isReturn?: boolean;
}

/**
 * Also starts the task of the entry, but only once the page really opens, because the user may have to enter a password
 * first.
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
