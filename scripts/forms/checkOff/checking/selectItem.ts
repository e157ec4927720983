import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { isToCheck } from '#records/items/checks/checkCounts';
import { troublesOf } from '#records/items/checks/troubles';
import { countedName } from '#records/items/pieceCount';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { followUp } from '../items/itemActions';
import { picked } from '../state/counts';
import type { Line } from '../state/line';
import { checkList, narrow } from '../state/lines';
import { firstCheckOf, isChecked, isElsewhere, isOpen, isTicked, stock } from '../state/marks';
import { checkEntry, screen, uses } from '../state/screen';
import { add, addFirst, lacksCheck } from './checks';
import { giveBack, tick } from './ticks';
import { refuse, tickAtVisit, whyNoTap } from './visitTicks';

/** Whether there is something to check; the user is told where there isn't. */
export function hasItems(): boolean {
  if (!picked.value.length) events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!picked.value.length;
}

function canBegin(): boolean {
  if (uses.noTaps()) return false;
  if (screen.numberPick) narrow({ numberPick: '' });
  return uses.visits() ? !!checkEntry() || !refuse('Please Choose a Check') : hasItems();
}

/** As they are by now: a scan may have come before, or an answer of the user. */
const present = (lines: readonly Line[]): Line[] =>
  lines.map((line) => stock.lines.find(({ tableID }) => tableID === line.tableID) ?? line);

function noticeOf([line, ...others]: readonly Line[], status: string, note = ''): string {
  if (!line || others.length) return translate(`%1 items ${status.toLowerCase()}`, others.length + 1);
  const facts = [
    ['Number', screen.isFineArt ? line.rcbarcode : line.rcno],
    ['Lot', dashed(line.rclot, line.rctag)],
    ['Item', countedName(line)],
    ['Condition', line.rccondition],
    ['Note', translate(note)],
    ['Status', translate(status)],
  ];
  return facts.flatMap(([label = '', value]) => (value ? `${translate(label)}: ${value}` : [])).join('\n');
}

/** Over the header: further down it would hide the tiles, or the keys for the next number. */
export const notify = (text: string, ...offers: Command[]) =>
  message.popup(text, offers.length ? 6000 : 3000, 'top', 8, ...offers);

/** For the first that come off the truck: they are ticked in a new check, and are as they `were` in the one that `lost` them. */
function nextCheck(were: readonly Line[], lost = 0): Command[] {
  const run = async () => {
    message.freeTitle();
    if (lost && !(await giveBack(were, present(were), lost))) return;
    if (await add()) await change(present(were).filter(isOpen), true);
  };
  return uses.visits() || uses.severalChecks() ? [] : [{ text: 'Next Check', run }];
}

/** Ticks lines, or takes that back. Answers whether it was stored. */
async function change(lines: readonly Line[], ticks: boolean, note = ''): Promise<boolean> {
  if (!lines.length) return false;
  notify(noticeOf(lines, ticks ? 'Checked Off' : 'Unchecked', note), ...(ticks ? [] : nextCheck(lines, screen.num)));
  const isStored = await (uses.visits() ? tickAtVisit : tick)(lines, ticks);
  if (!isStored) message.popup('Not Saved');
  return isStored;
}

/** A label is easily read twice, and who scans doesn't look at the phone: no scan takes a tick back. */
const tellAgain = (lines: readonly Line[]): void => notify(noticeOf(lines, 'Already Checked Off'), ...nextCheck(lines));

/** Comes back when the windows that follow are closed. */
export async function selectItem(line: Line, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (lacksCheck() && !(await visit.keep(addFirst())))) return;
  const [piece = line] = present([line]);
  if (isElsewhere(piece)) {
    const params = `${firstCheckOf(piece)}: ${translate(screen.names[firstCheckOf(piece) - 1] ?? '')}`;
    void message.alert('Item already checked against %1', { title: 'Item Checked', params });
  }
  const ticks = !isChecked(piece);
  if (isScan && !ticks) return tellAgain([piece]);
  if (uses.visits() && refuse(whyNoTap(piece))) return;
  const [flag] = uses.visits() ? [] : troublesOf(piece);
  const title = flag && `${flag.name} Status Cleared`;
  if (flag) void message.alert(`Item flagged as ${flag.name} , this status will be cleared`, { title });
  if ((await change([piece], ticks, title)) && ticks) await followUp(piece.tableID, visit);
}

const linesOfGroup = (value: string): readonly Line[] =>
  checkList.groups.find((group) => group.value === value)?.rows ?? [];

/** What is in the container, whatever the screen shows of it at the moment. */
export const linesInContainer = (value: string): readonly Line[] =>
  stock.lines.filter((line) => line.rcpackshortcut === value && isToCheck(line));

/** Ticks what is still open in a whole container: of the tiles under its header or, by its label, of all that is in it. */
export async function checkGroup(value: string, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (lacksCheck() && !(await visit.keep(addFirst())))) return;
  const all = isScan ? linesInContainer(value) : linesOfGroup(value);
  const ticks = all.some(isOpen);
  if (isScan && !ticks) return tellAgain(all);
  const about = `${translate(value || 'Blank')} (${all.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.agrees(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], about }))) return;
  // Nobody wants a form for each piece once he checks by the container.
  screen.isEditorMuted = true;
  // Some may have been scanned out of it while the question stood.
  await change(present(all).filter(ticks ? isOpen : isTicked), ticks);
}
