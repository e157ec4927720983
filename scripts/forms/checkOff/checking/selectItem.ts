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

/** Returns whether there are items to check off. If not, the user reads that there are none. */
export function ensureItemsExist(): boolean {
  if (!itemsForSelectedDestination.value.length)
    events.emit('notice', { title: 'No Items', text: 'There are no items to scan' });
  return !!itemsForSelectedDestination.value.length;
}

/**
 * Returns whether the crew can tick items now. If there are no items, or no inventory check such as "Loading" is
 * selected, the user is told. Also clears the number that the user has typed to find an item, so that all tiles are
 * shown again.
 */
function ensureCanTick(): boolean {
  if (checkOffSettings.isReadOnly()) return false;
  if (checkOffState.typedNumber) updateStateAndTiles({ typedNumber: '' });
  if (!checkOffSettings.hasCheckPerDiaryEntry()) return ensureItemsExist();
  if (activeDiaryEntryId()) return true;
  showNoticeIfAny('Please Choose a Check');
  return false;
}

/**
 * Returns the current versions of these items. They may have changed while a question was open, or after an earlier
 * scan.
 */
const getLatestItems = (items: readonly CheckOffItem[]): CheckOffItem[] =>
  items.map((item) => checkOffData.items.find(({ tableID }) => tableID === item.tableID) ?? item);

/**
 * Returns the text of the notice that appears after items were ticked or unticked. For a single item, the notice lists
 * details such as "Number: 12" and "Status: Checked Off". For several items, it is for example "3 items checked off".
 */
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

/**
 * Shows a notice over the header of the page, 8 pixels from the top. At another position, it would hide the tiles or
 * the number pad.
 */
export const showNotice = (text: string, ...commands: Command[]) =>
  message.popup(text, commands.length ? 6000 : 3000, 'top', 8, ...commands);

/**
 * Returns the button "Next Check" for the notice about an item that was ticked before. Often the crew has just begun to
 * unload the truck, and "Loading" is still the current inventory check. The button adds a new check, such as
 * "Delivery", and ticks the items there.
 *
 * If the notice appears because a tap has removed the ticks, `untickedCheck` is the number of the check that has lost
 * them. The button then first restores these ticks from `itemsBefore`.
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

/**
 * Ticks items in the current inventory check, or removes their ticks. The notice about them appears before they are
 * saved, so that the crew can continue at once. Returns whether this was saved.
 */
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
 * Tells the crew that the scanned items were ticked before. Unlike a tap, a scan never removes a tick, because the
 * scanner may read a label twice, and the crew doesn't look at the phone while scanning.
 */
const showAlreadyChecked = (items: readonly CheckOffItem[]): void =>
  showNotice(formatNotice(items, 'Already Checked Off'), ...createNextCheckCommands(items));

/**
 * Ticks an item in the current inventory check after the crew has tapped its tile or scanned its label (`isScan`). A
 * tap on a ticked item removes the tick. After a tick, this also opens the forms that the user has chosen to see each
 * time, and waits until they are closed.
 */
export async function selectItem(selectedItem: CheckOffItem, isScan = false): Promise<void> {
  const visit = currentVisit();
  // If the job has no inventory check yet, the crew adds the first one now. `throwIfEnded` stops this function if they
  // leave the page instead.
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

/** Returns the items whose tiles are shown under this header. */
const visibleItemsOfGroup = (header: string): readonly CheckOffItem[] =>
  checkList.groups.find((group) => group.value === header)?.rows ?? [];

/**
 * Returns all items that are packed in a container, even if the page shows only some of them at the moment. The column
 * `rcpackshortcut` of an item has the label of its container.
 */
export const itemsInContainer = (container: string): readonly CheckOffItem[] =>
  checkOffData.items.filter((line) => line.rcpackshortcut === container && isCheckable(line));

/**
 * Ticks all remaining items of a container in the current inventory check, after the user has confirmed it. If all are
 * ticked already, a tap on the header of the group removes their ticks, while a scan of the container's label
 * (`isScan`) only says so. A tap concerns only the visible items, a scan all items in the container.
 */
export async function checkGroup(container: string, isScan = false): Promise<void> {
  const visit = currentVisit();
  // If the job has no inventory check yet, the crew adds the first one now. `throwIfEnded` stops this function if they
  // leave the page instead.
  if (!ensureCanTick() || (needsFirstCheck() && !(await visit.throwIfEnded(addFirstCheck())))) return;
  const items = isScan ? itemsInContainer(container) : visibleItemsOfGroup(container);
  const shouldTick = items.some(isLeftToCheck);
  if (isScan && !shouldTick) return showAlreadyChecked(items);
  const subject = `${translate(container || 'Blank')} (${items.length})`;
  const question = 'This will Update All items in this Checkoff Group.';
  if (!(await message.askYesNo(question, { title: 'Alert', buttons: ['Proceed', 'Cancel'], subject }))) return;
  // The crew doesn't want to fill in a form for each item of a container.
  checkOffState.isEditorSuppressed = true;
  // Some items may have been scanned while the question was open, so read them again.
  const itemsToChange = getLatestItems(items).filter(shouldTick ? isLeftToCheck : isTickedInCurrentCheck);
  await saveTicks(itemsToChange, shouldTick);
}
