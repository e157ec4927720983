import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { isCounted } from '#records/items/checks/checkCounts';
import { troublesOf } from '#records/items/checks/troubles';
import { countedName } from '#records/items/pieceCount';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { edit, followUp } from '../items/itemActions';
import { picked } from '../state/counts';
import type { Line } from '../state/line';
import { checkList, narrow } from '../state/lines';
import { firstCheckOf, isChecked, isElsewhere, isOpen, letterOf, stock } from '../state/marks';
import { checkEntry, screen, uses } from '../state/screen';
import { hasNext, isDoneWith, offerNext, toNextCheck, whyAgain } from './nextCheck';
import { tick } from './ticks';
import { refuse, tickAtVisit, whyNoTap } from './visitTicks';

/** Whether there is something to check; the user is told where there isn't. */
export function hasItems(): boolean {
  if (!picked.value.length) events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!picked.value.length;
}

function canBegin(): boolean {
  if (uses.noTaps()) {
    message.popup('Checking off is switched off by the office.');
    return false;
  }
  if (screen.numberPick) narrow({ numberPick: '' });
  return uses.visits() ? !!checkEntry() || !refuse('Please Choose a Check') : hasItems();
}

/** As they are by now: a scan may have come before, or an answer of the user. */
const present = (lines: readonly Line[]): Line[] =>
  lines.map((line) => stock.lines.find(({ tableID }) => tableID === line.tableID) ?? line);

async function store(lines: readonly Line[], checks: boolean): Promise<boolean> {
  for (const { tableID } of lines) screen.ticked.add(tableID);
  const isStored = await (uses.visits() ? tickAtVisit : tick)(lines, checks);
  if (!isStored) message.popup('Not Saved');
  return isStored;
}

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
export const notify = (text: string, ...offers: Command[]) => message.popup(text, 6000, 'top', 8, ...offers);

/** Says what is checked off. Only "Uncheck" takes that back: a label is easily read twice, and a tile touched twice. */
function tell(lines: readonly Line[], status: string, note = '', ...others: Command[]): void {
  const run = async () => {
    const ticked = present(lines).filter((line) => letterOf.value(line) === 'Y');
    if (ticked.length && (await store(ticked, false))) notify(noticeOf(ticked, 'Unchecked'));
  };
  notify(noticeOf(lines, status, note), { text: 'Uncheck', run }, ...others);
}

/** A label that was read twice, or the first that comes off the truck: only the user knows, on whichever phone. */
function tellAgain(lines: readonly Line[], checkNext: () => Promise<void>): void {
  const run = async () => void ((await toNextCheck()) && (await checkNext()));
  tell(lines, 'Already Checked Off', '', ...(hasNext() ? [{ text: 'Next Check', run }] : []));
}

/** Checks a piece off, whoever asks for it and however often. Comes back when the windows that follow are closed. */
export async function selectItem(line: Line, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (isDoneWith() && !(await visit.keep(offerNext())))) return;
  const [piece = line] = present([line]);
  if (isElsewhere(piece)) {
    const params = `${firstCheckOf(piece)}: ${translate(screen.names[firstCheckOf(piece) - 1] ?? '')}`;
    return void message.alert('Item already checked against %1', { title: 'Item Checked', params });
  }
  if (isChecked(piece)) {
    const [{ num }, why] = [screen, isScan && whyAgain(piece)];
    if (why) await visit.keep(offerNext(why));
    return screen.num === num ? tellAgain([piece], () => selectItem(piece)) : selectItem(piece);
  }
  if (uses.visits() && refuse(whyNoTap(piece))) return;
  const [flag] = uses.visits() ? [] : troublesOf(piece);
  const title = flag && `${flag.name} Status Cleared`;
  if (flag) void message.alert(`Item flagged as ${flag.name} , this status will be cleared`, { title });
  tell([piece], 'Checked Off', title);
  if (await store([piece], true)) await followUp(piece.tableID, visit);
}

export async function tapTile(line: Line): Promise<void> {
  if (!screen.isReporting) return selectItem(line);
  screen.isReporting = false;
  await edit(line.tableID, true);
}

const linesOfGroup = (value: string): readonly Line[] =>
  checkList.groups.find((group) => group.value === value)?.rows ?? [];

/** What is in the container, whatever the screen shows of it at the moment. */
export const linesInContainer = (value: string): readonly Line[] =>
  stock.lines.filter((line) => line.rcpackshortcut === value && isCounted(line));

/** Checks off what is still open in a whole container: of the tiles under its header, or of all that is in it. */
export async function checkGroup(value: string, linesOf = linesOfGroup): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (isDoneWith() && !(await visit.keep(offerNext())))) return;
  const all = linesOf(value);
  if (!all.some(isOpen)) return tellAgain(all, () => checkGroup(value, linesOf));
  const about = `${translate(value || 'Blank')} (${all.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.agrees(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], about }))) return;
  // Some may have been scanned out of it while the question stood.
  const open = linesOf(value).filter(isOpen);
  // Nobody wants a form for each piece once he checks by the container.
  screen.isEditorMuted = true;
  if (open.length && (await store(open, true))) tell(open, 'Checked Off');
}
