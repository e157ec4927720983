import { parseAddress } from '#core/view/pages/address';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { CodeRow } from '#session/rows';
import type { MenuEntry } from '../menus/menuEntries';
import { openTarget, parseTarget } from '../menus/targets';
import { loadDayTasks } from './dayTasks';
import { rememberMenuEntry } from './workflowSteps';

/** The day's work has a summary of its own, where the office wants it. */
function targetOf({ ckeyaction }: CodeRow): string {
  const isReplaced =
    ckeyaction === 'jobSummary.html' && bb.get('MenuMode') === 'Daily' && isSettingOn('DiarySummaryDailyMenu');
  return isReplaced ? 'diarySummary.html' : ckeyaction;
}

function startTask({ ccode, cprogram }: CodeRow): void {
  void remcost.updateTask(ccode, dates.toDefault(dates.workDay()), 'S', loadDayTasks, cprogram);
}

interface Visit {
  event?: Event;
  /** The user only looks back at it: what is finished stays so. */
  isReturn?: boolean;
}

/** Opens a menu entry, for a tap as for "Next >". Its task starts when its page really opens. */
export function openMenuEntry(entry: MenuEntry, { event, isReturn }: Visit = {}): Promise<boolean> {
  const { code, title, state } = entry;
  const target = targetOf(code);
  const { kind } = parseTarget(target);
  // A menu always shows under its own name, also when the back button leads to it.
  const takesTitle = kind === 'page' && parseAddress(target).name !== 'menu';
  if (kind === 'operation') rememberMenuEntry(entry);
  return openTarget(target, {
    title,
    event,
    submenu: code.cdefault,
    query: takesTitle ? { settitle: title, submenu: code.cdefault } : undefined,
    onEnter() {
      rememberMenuEntry(entry);
      if (kind !== 'page') return;
      if (bb.get('MenuMode') !== 'Daily') {
        bb.set('NavTitle', code.cprogram === 'Daily' ? 'Today' : code.cprogram);
        bb.set('MenuMode', code.cprogram);
      }
      if (!isReturn || state !== 'Finished') startTask(code);
    },
  });
}
