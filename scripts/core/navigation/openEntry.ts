import { remcost } from '../../database/records/remcost';
import { bb } from '../session/bb';
import { getSetting } from '../session/codes';
import { dates } from '../session/dates';
import type { CodeRow } from '../session/rows';
import { helpScreen } from '../view/helpScreen';
import { loadTasks } from './dayTasks';
import type { MenuEntry } from './menuEntries';
import { openTarget, readTarget } from './targets';
import { reachStep } from './workflowSteps';

/** The day's work has a summary of its own, where the office wants it. */
function targetOf({ ckeyaction }: CodeRow): string {
  const isReplaced =
    ckeyaction === 'jobSummary.html' &&
    bb.get('MenuMode') === 'Daily' &&
    getSetting('DiarySummaryDailyMenu').value === 'Yes';
  return isReplaced ? 'diarySummary.html' : ckeyaction;
}

/** What the pages read about the entry that opened them. */
export function rememberEntry({ code, title }: MenuEntry): void {
  bb.set('submenu', code.cdefault);
  bb.set('parentmenu', title);
  bb.set('parentmenucode', code.ccode);
  reachStep(code);
}

function startTask({ ccode, cprogram }: CodeRow): void {
  void remcost.updateTask(ccode, dates.toDefault(), 'S', loadTasks, cprogram);
}

/** Opens a menu entry, for a tap as for "Next >". Its task starts when its page really opens. */
export function openEntry(entry: MenuEntry, event?: Event): Promise<boolean> {
  const { code, title } = entry;
  const target = targetOf(code);
  const { kind } = readTarget(target);
  if (kind === 'operation') rememberEntry(entry);
  return openTarget(target, {
    title,
    event,
    submenu: code.cdefault,
    query: kind === 'page' ? { settitle: title, submenu: code.cdefault } : undefined,
    entering() {
      rememberEntry(entry);
      if (kind !== 'page') return;
      if (bb.get('MenuMode') !== 'Daily') {
        bb.set('NavTitle', code.cprogram === 'Daily' ? 'Today' : code.cprogram);
        bb.set('MenuMode', code.cprogram);
      }
      startTask(code);
      helpScreen.showHelp(code.ccode, title, false);
    },
  });
}
