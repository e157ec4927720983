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
  isLeftToCheck,
  isTickedInCurrentCheck,
  isTickedInOtherCheck,
} from '../state/checkResults';
import { linesForSelectedDestination } from '../state/counts';
import type { CheckOffLine } from '../state/line';
import { checkList, updateScreen } from '../state/lines';
import { activeDiaryEntryId, checkOffSettings, checkOffState } from '../state/screen';
import { addCheck, addFirstCheck, needsFirstCheck } from './checks';
import { findReasonNotToTick, showNoticeIfAny, tickAtDiaryEntry } from './entryTicks';
import { restoreTicks, tickInJobCheck } from './ticks';

/** Returns whether there are items to check off. If not, the user reads that there are none. */
export function requireItems(): boolean {
  if (!linesForSelectedDestination.value.length)
    events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!linesForSelectedDestination.value.length;
}

/**
 * Returns whether items can be checked off now. If a check or the items are missing, the user reads so. Also clears the
 * number that was typed to find the item, so that all tiles are shown again.
 */
function beginCheckOff(): boolean {
  if (checkOffSettings.isTapDisabled()) return false;
  if (checkOffState.typedNumber) updateScreen({ typedNumber: '' });
  return checkOffSettings.hasCheckPerDiaryEntry()
    ? !!activeDiaryEntryId() || !showNoticeIfAny('Please Choose a Check')
    : requireItems();
}

/**
 * Returns the lines as they are now. They may have changed during a question, or because a label was scanned before.
 */
const getLatestLines = (lines: readonly CheckOffLine[]): CheckOffLine[] =>
  lines.map((line) => checkOffData.lines.find(({ tableID }) => tableID === line.tableID) ?? line);

/**
 * Returns the notice after items were ticked or unticked. For one item it lists what is known of it, such as "Number:
 * 12" and "Status: Checked Off". For several items it only says how many there are.
 */
function formatNotice([line, ...otherLines]: readonly CheckOffLine[], status: string, remark = ''): string {
  if (!line || otherLines.length) return translate(`%1 items ${status.toLowerCase()}`, otherLines.length + 1);
  const labelledValues = [
    ['Number', checkOffState.isFineArt ? line.rcbarcode : line.rcno],
    ['Lot', joinWithDashes(line.rclot, line.rctag)],
    ['Item', nameWithQuantity(line)],
    ['Condition', line.rccondition],
    ['Note', translate(remark)],
    ['Status', translate(status)],
  ];
  return labelledValues.flatMap(([label = '', value]) => (value ? `${translate(label)}: ${value}` : [])).join('\n');
}

/** Shows a notice over the header of the page. Further down, it would hide the tiles or the number pad. */
export const showNotice = (text: string, ...commands: Command[]) =>
  message.popup(text, commands.length ? 6000 : 3000, 'top', 8, ...commands);

/**
 * Returns the button "Next Check" for the notice about an item that was ticked already. Often the crew has just begun
 * to unload the truck, and "Loading" is still the current check. The button adds a new check and ticks the items there.
 *
 * A tap on a ticked item has removed its tick. Then `untickedCheck` is the number of the check that has lost the tick,
 * and the button first restores the lines as they were in `linesBefore`.
 */
function createNextCheckCommands(linesBefore: readonly CheckOffLine[], untickedCheck = 0): Command[] {
  const run = async () => {
    message.hideTitleToast();
    if (untickedCheck && !(await restoreTicks(linesBefore, getLatestLines(linesBefore), untickedCheck))) return;
    if (await addCheck()) await saveTicks(getLatestLines(linesBefore).filter(isLeftToCheck), true);
  };
  return checkOffSettings.hasCheckPerDiaryEntry() || checkOffSettings.hasParallelChecks()
    ? []
    : [{ text: 'Next Check', run }];
}

/** Ticks lines in the current check, or removes their ticks, and shows a notice. Returns whether this was saved. */
async function saveTicks(lines: readonly CheckOffLine[], isTicked: boolean, remark = ''): Promise<boolean> {
  if (!lines.length) return false;
  showNotice(
    formatNotice(lines, isTicked ? 'Checked Off' : 'Unchecked', remark),
    ...(isTicked ? [] : createNextCheckCommands(lines, checkOffState.checkNumber)),
  );
  const isSaved = await (checkOffSettings.hasCheckPerDiaryEntry() ? tickAtDiaryEntry : tickInJobCheck)(lines, isTicked);
  if (!isSaved) message.popup('Not Saved');
  return isSaved;
}

/**
 * Tells the crew that the scanned items were ticked before. Unlike a tap, a scan never removes a tick: a label is
 * easily read twice, and the crew doesn't look at the phone while scanning.
 */
const showAlreadyChecked = (lines: readonly CheckOffLine[]): void =>
  showNotice(formatNotice(lines, 'Already Checked Off'), ...createNextCheckCommands(lines));

/**
 * Ticks an item in the current check after a tap on its tile or a scan of its label. A tap on a ticked item removes the
 * tick. Resolves when the user has closed the forms that the company wants to see for each ticked item.
 */
export async function selectItem(selectedLine: CheckOffLine, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!beginCheckOff() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const [line = selectedLine] = getLatestLines([selectedLine]);
  if (isTickedInOtherCheck(line)) {
    const otherNumber = firstCheckNumber(line);
    const params = `${otherNumber}: ${translate(checkOffState.checkNames[otherNumber - 1] ?? '')}`;
    void message.alert('Item already checked against %1', { title: 'Item Checked', params });
  }
  const shouldTick = !isChecked(line);
  if (isScan && !shouldTick) return showAlreadyChecked([line]);
  if (checkOffSettings.hasCheckPerDiaryEntry() && showNoticeIfAny(findReasonNotToTick(line))) return;
  // In a check of the whole job, the tick clears a problem such as "Missing" that was reported before.
  const [problem] = checkOffSettings.hasCheckPerDiaryEntry() ? [] : problemsOfItem(line);
  const title = problem && `${problem.name} Status Cleared`;
  if (problem) void message.alert(`Item flagged as ${problem.name} , this status will be cleared`, { title });
  if ((await saveTicks([line], shouldTick, title)) && shouldTick) await openFormsAfterTick(line.tableID, visit);
}

/** Returns the lines whose tiles are shown under this header. */
const visibleLinesOfGroup = (header: string): readonly CheckOffLine[] =>
  checkList.groups.find((group) => group.value === header)?.rows ?? [];

/** Returns all items in a container, even if the screen shows only some of them at the moment. */
export const linesInContainer = (container: string): readonly CheckOffLine[] =>
  checkOffData.lines.filter((line) => line.rcpackshortcut === container && isCheckable(line));

/**
 * Ticks all remaining items of a container after a question. If none remain, it removes all their ticks. A tap on the
 * header of a group concerns the tiles under it. A scan of the container's label concerns everything in the container.
 */
export async function checkGroup(container: string, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!beginCheckOff() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const lines = isScan ? linesInContainer(container) : visibleLinesOfGroup(container);
  const shouldTick = lines.some(isLeftToCheck);
  if (isScan && !shouldTick) return showAlreadyChecked(lines);
  const subject = `${translate(container || 'Blank')} (${lines.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.askYesNo(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], subject }))) return;
  // When whole containers are checked off, nobody wants to fill in a form for each item.
  checkOffState.isEditorSuppressed = true;
  // Some items may have been scanned while the question was open.
  await saveTicks(getLatestLines(lines).filter(shouldTick ? isLeftToCheck : isTickedInCurrentCheck), shouldTick);
}
