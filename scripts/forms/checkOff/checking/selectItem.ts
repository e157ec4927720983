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
import { itemsForSelectedDestination } from '../state/counts';
import type { CheckOffItem } from '../state/line';
import { checkList, updateStateAndTiles } from '../state/lines';
import { activeDiaryEntryId, checkOffSettings, checkOffState } from '../state/screen';
import { addCheck, addFirstCheck, needsFirstCheck } from './checks';
import { findReasonNotToTick, showNoticeIfAny, tickAtDiaryEntry } from './entryTicks';
import { restoreTicks, tickInJobCheck } from './ticks';

export function ensureItemsExist(): boolean {
  if (!itemsForSelectedDestination.value.length)
    events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!itemsForSelectedDestination.value.length;
}

/** Also shows all tiles again if the user has typed a number to find an item. */
function ensureCanTick(): boolean {
  if (checkOffSettings.isReadOnly()) return false;
  if (checkOffState.typedNumber) updateStateAndTiles({ typedNumber: '' });
  if (!checkOffSettings.hasCheckPerDiaryEntry()) return ensureItemsExist();
  if (activeDiaryEntryId()) return true;
  showNoticeIfAny('Please Choose a Check');
  return false;
}

/** The items may have changed while a question was open, or after an earlier scan. */
const getLatestItems = (items: readonly CheckOffItem[]): CheckOffItem[] =>
  items.map((item) => checkOffData.items.find(({ tableID }) => tableID === item.tableID) ?? item);

function formatNotice([item, ...otherItems]: readonly CheckOffItem[], status: string, remark = ''): string {
  if (!item || otherItems.length) return translate(`%1 items ${status.toLowerCase()}`, otherItems.length + 1);
  const labelledValues = [
    ['Number', checkOffState.isFineArt ? item.rcbarcode : item.rcno],
    ['Lot', joinWithDashes(item.rclot, item.rctag)],
    ['Item', nameWithQuantity(item)],
    ['Condition', item.rccondition],
    ['Note', translate(remark)],
    ['Status', translate(status)],
  ];
  return labelledValues.flatMap(([label = '', value]) => (value ? `${translate(label)}: ${value}` : [])).join('\n');
}

/** At another position than the top, the notice would hide the tiles or the number pad. */
export const showNotice = (text: string, ...commands: Command[]) =>
  message.popup(text, commands.length ? 6000 : 3000, 'top', 8, ...commands);

/**
 * Often the crew has just begun to unload the truck, and "Loading" is still the current check. "Next Check" adds a new
 * one, such as "Delivery", and ticks the items there.
 *
 * If the notice appears because a tap has removed ticks, `untickedCheck` is the number of the check that has lost them.
 * The button first restores them from `itemsBefore`.
 */
function createNextCheckCommands(itemsBefore: readonly CheckOffItem[], untickedCheck = 0): Command[] {
  const run = async () => {
    message.hideTitleToast(); // the notice with this button
    if (untickedCheck && !(await restoreTicks(itemsBefore, getLatestItems(itemsBefore), untickedCheck))) return;
    if (await addCheck()) await saveTicks(getLatestItems(itemsBefore).filter(isLeftToCheck), true);
  };
  const hasNextCheck = !checkOffSettings.hasCheckPerDiaryEntry() && !checkOffSettings.hasParallelChecks();
  return hasNextCheck ? [{ text: 'Next Check', run }] : [];
}

/** The notice appears before the ticks are saved, so that the crew can continue at once. */
async function saveTicks(items: readonly CheckOffItem[], isTicked: boolean, remark = ''): Promise<boolean> {
  if (!items.length) return false;
  showNotice(
    formatNotice(items, isTicked ? 'Checked Off' : 'Unchecked', remark),
    ...(isTicked ? [] : createNextCheckCommands(items, checkOffState.checkNumber)),
  );
  const tickItems = checkOffSettings.hasCheckPerDiaryEntry() ? tickAtDiaryEntry : tickInJobCheck;
  const isSaved = await tickItems(items, isTicked);
  if (!isSaved) message.popup('Not Saved');
  return isSaved;
}

/**
 * Unlike a tap, a scan never removes a tick, because the scanner may read a label twice, and the crew doesn't look at
 * the phone while scanning.
 */
const showAlreadyChecked = (items: readonly CheckOffItem[]): void =>
  showNotice(formatNotice(items, 'Already Checked Off'), ...createNextCheckCommands(items));

/** Resolves when the user has closed the forms that open after a tick. */
export async function selectItem(selectedItem: CheckOffItem, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!ensureCanTick() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const [item = selectedItem] = getLatestItems([selectedItem]);
  if (isTickedInOtherCheck(item)) {
    // The item isn't ticked in this check as well, because `isChecked` is true for it.
    const otherNumber = firstCheckNumber(item);
    const params = `${otherNumber}: ${translate(checkOffState.checkNames[otherNumber - 1] ?? '')}`;
    void message.alert('Item already checked against %1', { title: 'Item Checked', params });
  }
  const shouldTick = !isChecked(item);
  if (isScan && !shouldTick) return showAlreadyChecked([item]);
  if (checkOffSettings.hasCheckPerDiaryEntry() && showNoticeIfAny(findReasonNotToTick(item))) return;
  // In a check of the whole job, the tick clears a problem such as "Missing" that was reported before.
  const [problem] = checkOffSettings.hasCheckPerDiaryEntry() ? [] : problemsOfItem(item);
  const title = problem && `${problem.name} Status Cleared`;
  if (problem) void message.alert(`Item flagged as ${problem.name} , this status will be cleared`, { title });
  const isSaved = await saveTicks([item], shouldTick, title);
  if (isSaved && shouldTick) await openFormsAfterTick(item.tableID, visit);
}

const visibleItemsOfGroup = (header: string): readonly CheckOffItem[] =>
  checkList.groups.find((group) => group.value === header)?.rows ?? [];

/** Also returns items that the page doesn't show at the moment. */
export const itemsInContainer = (container: string): readonly CheckOffItem[] =>
  checkOffData.items.filter((line) => line.rcpackshortcut === container && isCheckable(line));

export async function checkGroup(container: string, isScan = false): Promise<void> {
  const visit = currentVisit();
  if (!ensureCanTick() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const items = isScan ? itemsInContainer(container) : visibleItemsOfGroup(container);
  const shouldTick = items.some(isLeftToCheck);
  if (isScan && !shouldTick) return showAlreadyChecked(items);
  const subject = `${translate(container || 'Blank')} (${items.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.askYesNo(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], subject }))) return;
  // The crew doesn't want to fill in a form for each item of a container.
  checkOffState.isEditorSuppressed = true;
  const itemsToChange = getLatestItems(items).filter(shouldTick ? isLeftToCheck : isTickedInCurrentCheck);
  await saveTicks(itemsToChange, shouldTick);
}
