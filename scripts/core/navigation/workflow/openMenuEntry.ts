import { parseAddress } from '#core/view/pages/address';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { CodeRow } from '#session/rows';
import type { MenuEntry } from '../menus/menuEntries';
import { openMenuTarget, parseMenuTarget } from '../menus/targets';
import { loadDayTasks } from './dayTasks';
import { rememberMenuEntry } from './workflowSteps';

/**
 * Returns the target that the entry opens. For the tasks of the day, the office may replace the job summary by another.
 */
function targetOf({ ckeyaction: target }: CodeRow): string {
  const isReplaced =
    target === 'jobSummary.html' && bb.get('MenuMode') === 'Daily' && isSettingOn('DiarySummaryDailyMenu');
  return isReplaced ? 'diarySummary.html' : target;
}

/** Marks the task of the entry as started ("S"). */
function startTask({ ccode, cprogram }: CodeRow): void {
  void remcost.updateTask(ccode, dates.toDefault(dates.workDay()), 'S', loadDayTasks, cprogram);
}

interface OpenOptions {
  event?: Event;
  /** Whether the user comes back with "< Previous". A finished task then stays finished. */
  isReturn?: boolean;
}

/**
 * Opens the page of a menu entry, after a tap in a menu or on "Next >". Marks the task of the entry as started, but
 * only if the page really opens: a customer's page may ask for a password first.
 */
export function openMenuEntry(entry: MenuEntry, { event, isReturn }: OpenOptions = {}): Promise<boolean> {
  const { code, title, state } = entry;
  const { cprogram: menu, cdefault: submenu } = code;
  const target = targetOf(code);
  const { kind } = parseMenuTarget(target);
  // A menu isn't given the title of the entry, because it always shows its own name.
  const needsTitle = kind === 'page' && parseAddress(target).name !== 'menu';
  // An operation such as "logout()" opens no page, so `onEnter` isn't called for it.
  if (kind === 'operation') rememberMenuEntry(entry);
  return openMenuTarget(target, {
    title,
    event,
    submenu,
    query: needsTitle ? { settitle: title, submenu } : undefined,
    onEnter() {
      rememberMenuEntry(entry);
      if (kind !== 'page') return;
      if (bb.get('MenuMode') !== 'Daily') {
        bb.set('NavTitle', menu === 'Daily' ? 'Today' : menu);
        bb.set('MenuMode', menu);
      }
      if (!isReturn || state !== 'Finished') startTask(code);
    },
  });
}
