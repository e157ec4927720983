import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { isCheckable } from '#records/items/checks/checkCounts';
import { problemsOfItem } from '#records/items/checks/problemTypes';
import { nameWithQuantity } from '#records/items/quantityOf';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { openFormsAfterTick } from '../items/itemActions';
import {
  checkOffData,
  firstCheckNumber,
  isChecked,
  isInOtherCheck,
  isLeftToCheck,
  isTickedInCurrentCheck,
} from '../state/checkResults';
import { linesOfMethod } from '../state/counts';
import type { CheckOffLine } from '../state/line';
import { checkList, updateScreen } from '../state/lines';
import { activeEntryId, checkOffSettings, checkOffState } from '../state/screen';
import { addCheck, addFirstCheck, needsFirstCheck } from './checks';
import { reasonNotToTick, showNoticeIfAny, tickAtEntry } from './entryTicks';
import { restoreTicks, tickInJobCheck } from './ticks';

/** Whether there is something to check; the user is told where there isn't. */
export function requireItems(): boolean {
  if (!linesOfMethod.value.length) events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!linesOfMethod.value.length;
}

function canBegin(): boolean {
  if (checkOffSettings.isTapDisabled()) return false;
  if (checkOffState.typedNumber) updateScreen({ typedNumber: '' });
  return checkOffSettings.isPerEntry()
    ? !!activeEntryId() || !showNoticeIfAny('Please Choose a Check')
    : requireItems();
}

/** As they are by now: a scan may have come before, or an answer of the user. */
const present = (lines: readonly CheckOffLine[]): CheckOffLine[] =>
  lines.map((line) => checkOffData.lines.find(({ tableID }) => tableID === line.tableID) ?? line);

function noticeOf([line, ...others]: readonly CheckOffLine[], status: string, note = ''): string {
  if (!line || others.length) return translate(`%1 items ${status.toLowerCase()}`, others.length + 1);
  const facts = [
    ['Number', checkOffState.isFineArt ? line.rcbarcode : line.rcno],
    ['Lot', joinWithDashes(line.rclot, line.rctag)],
    ['Item', nameWithQuantity(line)],
    ['Condition', line.rccondition],
    ['Note', translate(note)],
    ['Status', translate(status)],
  ];
  return facts.flatMap(([label = '', value]) => (value ? `${translate(label)}: ${value}` : [])).join('\n');
}

/** Over the header: further down it would hide the tiles, or the keys for the next number. */
export const showNotice = (text: string, ...offers: Command[]) =>
  message.popup(text, offers.length ? 6000 : 3000, 'top', 8, ...offers);

/** For the first that come off the truck: they are ticked in a new check, and are as they `were` in the one that `lost` them. */
function nextCheck(were: readonly CheckOffLine[], lost = 0): Command[] {
  const run = async () => {
    message.hideTitleToast();
    if (lost && !(await restoreTicks(were, present(were), lost))) return;
    if (await addCheck()) await change(present(were).filter(isLeftToCheck), true);
  };
  return checkOffSettings.isPerEntry() || checkOffSettings.hasParallelChecks() ? [] : [{ text: 'Next Check', run }];
}

/** Ticks lines, or takes that back. Answers whether it was stored. */
async function change(lines: readonly CheckOffLine[], ticks: boolean, note = ''): Promise<boolean> {
  if (!lines.length) return false;
  showNotice(
    noticeOf(lines, ticks ? 'Checked Off' : 'Unchecked', note),
    ...(ticks ? [] : nextCheck(lines, checkOffState.num)),
  );
  const isStored = await (checkOffSettings.isPerEntry() ? tickAtEntry : tickInJobCheck)(lines, ticks);
  if (!isStored) message.popup('Not Saved');
  return isStored;
}

/** A label is easily read twice, and who scans doesn't look at the phone: no scan takes a tick back. */
const tellAgain = (lines: readonly CheckOffLine[]): void =>
  showNotice(noticeOf(lines, 'Already Checked Off'), ...nextCheck(lines));

/** Comes back when the windows that follow are closed. */
export async function selectItem(line: CheckOffLine, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const [piece = line] = present([line]);
  if (isInOtherCheck(piece)) {
    const params = `${firstCheckNumber(piece)}: ${translate(checkOffState.checkNames[firstCheckNumber(piece) - 1] ?? '')}`;
    void message.alert('Item already checked against %1', { title: 'Item Checked', params });
  }
  const ticks = !isChecked(piece);
  if (isScan && !ticks) return tellAgain([piece]);
  if (checkOffSettings.isPerEntry() && showNoticeIfAny(reasonNotToTick(piece))) return;
  const [flag] = checkOffSettings.isPerEntry() ? [] : problemsOfItem(piece);
  const title = flag && `${flag.name} Status Cleared`;
  if (flag) void message.alert(`Item flagged as ${flag.name} , this status will be cleared`, { title });
  if ((await change([piece], ticks, title)) && ticks) await openFormsAfterTick(piece.tableID, visit);
}

const linesOfGroup = (value: string): readonly CheckOffLine[] =>
  checkList.groups.find((group) => group.value === value)?.rows ?? [];

/** What is in the container, whatever the screen shows of it at the moment. */
export const linesInContainer = (value: string): readonly CheckOffLine[] =>
  checkOffData.lines.filter((line) => line.rcpackshortcut === value && isCheckable(line));

/** Ticks what is still open in a whole container: of the tiles under its header or, by its label, of all that is in it. */
export async function checkGroup(value: string, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!canBegin() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const all = isScan ? linesInContainer(value) : linesOfGroup(value);
  const ticks = all.some(isLeftToCheck);
  if (isScan && !ticks) return tellAgain(all);
  const about = `${translate(value || 'Blank')} (${all.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.askYesNo(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], subject: about }))) return;
  // Nobody wants a form for each piece once he checks by the container.
  checkOffState.isEditorSuppressed = true;
  // Some may have been scanned out of it while the question stood.
  await change(present(all).filter(ticks ? isLeftToCheck : isTickedInCurrentCheck), ticks);
}
