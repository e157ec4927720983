import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { isCounted } from '#records/items/checks/checkCounts';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { edit, followUp } from '../items/itemActions';
import { picked, summary } from '../state/counts';
import type { Line } from '../state/line';
import { checkList, isHidden, narrow } from '../state/lines';
import { stock } from '../state/marks';
import { screen, uses } from '../state/screen';
import { askForCheck } from './checks';
import { areChecked, toggle, toggleAll } from './ticks';
import { isGroupChecked, toggleAllAtVisit, toggleAtVisit } from './visitTicks';

/** Whether there is something to check, and a check for it; the user is told what is lacking. */
export function isReady(): boolean {
  if (!picked.value.length) events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  else if (!summary.value.length) askForCheck();
  else return true;
  return false;
}

function begin(): boolean {
  if (uses.noTaps()) {
    message.popup('Checking off is switched off by the office.');
    return false;
  }
  const canCheck = uses.visits() || isReady();
  if (screen.numberPick) narrow({ numberPick: '' });
  return canCheck;
}

/** Checks a piece off, or takes that back. Comes back when the windows that follow a check are closed. */
export async function selectItem(line: Line): Promise<void> {
  const visit = currentVisit();
  if (!begin()) return;
  if (await (uses.visits() ? toggleAtVisit(line) : toggle(line))) await followUp(line.tableID, visit);
}

export async function tapTile(line: Line): Promise<void> {
  if (!screen.isReporting) return selectItem(line);
  screen.isReporting = false;
  await edit(line.tableID, { isReport: true });
}

const linesOfGroup = (value: string): readonly Line[] =>
  checkList.groups.find((group) => group.value === value)?.rows ?? [];

/** What is in the container, whatever the screen shows of it at the moment. */
export const linesInContainer = (value: string): readonly Line[] =>
  stock.lines.filter((line) => line.rcpackshortcut === value && isCounted(line));

/** The containers whose question is open: a label that is read twice would take back what its first question has done. */
const asked = new Set<string>();

/** Checks a whole container off, or takes that back: the tiles under its header, or all that is in it. */
export async function checkGroup(value: string, linesOf = linesOfGroup): Promise<void> {
  if (asked.has(value)) return;
  asked.add(value);
  await askForGroup(value, linesOf).finally(() => asked.delete(value));
}

async function askForGroup(value: string, linesOf: typeof linesOfGroup): Promise<void> {
  // What is scanned out of it while the question stands must not turn the answer round.
  const all = linesOf(value);
  const left = all.filter((line) => !isHidden(line));
  const wasChecked = (uses.visits() ? isGroupChecked : areChecked)(left.length ? left : all);
  const about = `${translate(value || 'Blank')} (${all.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.agrees(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], about }))) return;
  const lines = linesOf(value);
  if (lines.length && begin()) await (uses.visits() ? toggleAllAtVisit : toggleAll)(lines, wasChecked);
}
