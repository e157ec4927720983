import { html, nothing } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { media } from '#core/media/media';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { longPressHandler } from '#core/view/controls/touch';
import { attempt } from '#core/view/dialogs/attempt';
import { checkGroup } from '#forms/checkOff/checking/selectItem';
import { editCondition, openItemEditor } from '#forms/checkOff/items/itemActions';
import {
  checkOffData,
  checkResultOf,
  conditionNoteColumn,
  isChecked,
  isLeftToCheck,
  isTickedInOtherCheck,
  locationOf,
} from '#forms/checkOff/state/checkResults';
import { tileGroupCounts } from '#forms/checkOff/state/counts';
import { checkOffLayout } from '#forms/checkOff/state/layout';
import type { CheckOffItem } from '#forms/checkOff/state/line';
import { checkOffSettings, checkOffState } from '#forms/checkOff/state/screen';
import { destColour, lotColour } from '#forms/inventory/places/destColour';
import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { isUnknown } from '#records/items/placeholders';
import { nameWithQuantity } from '#records/items/quantityOf';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/**
 * The status of an item on the check-off page: the CSS class that colours its tile, an icon, and its name for screen
 * readers.
 */
interface TileStatus {
  className: string;
  icon: string;
  name: string;
}

/** The icons of the results "M" (missing), "D" (not delivered) and "C" (not collected). */
const problemIcons = { M: 'problem', D: 'close', C: 'void' };

/**
 * Returns the status that the tile of an item shows on the check-off page: "Checked", or a problem that was reported in
 * this inventory check or in an earlier one, such as "Missing". Returns undefined if the item still has to be checked.
 */
function findStatus(item: CheckOffItem): TileStatus | undefined {
  if (isTickedInOtherCheck(item)) return { className: 'checkElsewhere', icon: 'locked', name: 'In another check' };
  if (isChecked(item)) return { className: 'checkY', icon: 'check', name: 'Checked' };
  for (const { letter, column, name } of problemTypes) {
    const status = { className: `check${letter}`, icon: problemIcons[letter], name };
    const isReportedInThisCheck = checkResultOf.value(item) === letter;
    if (isReportedInThisCheck) return status;
    const isUnsolved = item[column] === 'Y';
    if (checkOffSettings.hasCheckPerDiaryEntry() && isUnsolved)
      return { ...status, className: `${status.className} checkEarlier` };
  }
  // In a check of the whole job, an earlier problem only has an icon and no colour.
  const [earlierProblem] = problemsOfItem(item);
  if (earlierProblem) return { className: '', icon: problemIcons[earlierProblem.letter], name: earlierProblem.name };
  return isUnknown(item) ? { className: '', icon: 'help', name: 'Unknown Item' } : undefined;
}

/** Returns the CSS classes that give the tile of an item the colour of its status. */
export const rowClass = (item: CheckOffItem): string =>
  `${isUnknown(item) ? 'checkUnknown' : ''} ${findStatus(item)?.className ?? ''}`;

const smallText = (text?: string) => (text ? html`<span class="sub">${text}</span>` : nothing);

/**
 * A dot in the colour of the lot (the roll of labels) to which the item's label belongs, such as "Red". Items of
 * different lots can have the same number.
 */
const lotColourDot = ({ rclot: colourName }: CheckOffItem) =>
  colourName
    ? html`<i class="checkLot" role="img" aria-label=${colourName} style=${styleMap({ backgroundColor: lotColour(colourName) })}></i>`
    : nothing;

/**
 * Returns the notes on an item: the comment of the current inventory check, and the note that the "Condition" button
 * edits. These can be the same.
 */
function notesOf(item: CheckOffItem) {
  const { comment: commentColumn } = columnsOfCheck(checkOffState.checkNumber);
  return [...new Set([item[commentColumn], item[conditionNoteColumn()]])];
}

/** The text on the tile of an item: its name, the colour and number of its lot, notes, and where the item is. */
function description(item: CheckOffItem) {
  const { rclot: lotColourName, rctag: lotNumber } = item;
  return html`
    <div>
      <span class="checkDesc">${nameWithQuantity(item)}</span>
      ${smallText(joinWithDashes(lotColourName, lotNumber))} ${notesOf(item).map(smallText)} ${checkOffSettings.hasLocations() ? smallText(locationOf(item)) : nothing}
    </div>`;
}

/**
 * The tile of an item on the check-off page: its number or barcode, its status, and a description unless the tiles are
 * small.
 */
export function row(item: CheckOffItem) {
  const label = checkOffData.labelOf(item);
  const status = findStatus(item);
  return html`
    <span class="checkLabel">
      <b class=${label.length > 5 ? 'checkLong' : ''}>${label || '–'}</b> ${lotColourDot(item)}
      ${status ? html`<span role="img" aria-label=${translate(status.name)}>${icon(status.icon)}</span>` : nothing}
    </span>
    ${checkOffLayout.mode === 'Small' ? nothing : description(item)}`;
}

/** The buttons on the tile of an item. Small tiles have no room for them. */
export const actions = (item: CheckOffItem) =>
  checkOffLayout.mode === 'Small'
    ? nothing
    : html`
      ${button({ text: 'Edit', icon: 'edit', iconOnly: true, run: () => openItemEditor(item.tableID) })}
      ${button({ text: 'Condition', icon: 'condition', iconOnly: true, run: () => editCondition(item) })}
      ${button({ text: 'Photo', icon: 'camera', iconOnly: true, run: () => media.addPhoto(item.tableID, 'Remcost') })}`;

/**
 * The header of a group of items on the check-off page, such as "Storage (3 of 12)". The items are grouped by their
 * destination, or by their container if the company checks off whole containers. In that case, a tap on the header
 * ticks all items in the container.
 */
export function header(groupName: string, items: readonly CheckOffItem[]) {
  const { count: tickedCount = 0, total = 0 } = tileGroupCounts.value.get(groupName) ?? {};
  const content = html`
    <i class="checkSwatch" style="background: ${destColour(groupName) || 'lightgrey'}"></i>
    <span>${translate(groupName || 'Blank')}</span> <span>(${tickedCount} ${translate('of')} ${total})</span>`;
  if (!checkOffSettings.isCheckedByContainer()) return html`<div class="checkGroup">${content}</div>`;
  // The header is a tick box if each diary entry has its own inventory check. Otherwise it is a button.
  const hasTickBox = checkOffSettings.hasCheckPerDiaryEntry();
  const isTicked = hasTickBox && items.some(isChecked) && !items.some(isLeftToCheck);
  const tickBoxIcon = isTicked ? 'ticked' : 'unticked';
  // The click at the end of a long press isn't a tap, so it must not tick anything.
  const ignoreLongPress = longPressHandler(() => {});
  return html`
    <button type="button" class="checkGroup" role=${hasTickBox ? 'checkbox' : nothing} aria-checked=${hasTickBox ? isTicked : nothing}
      @pointerdown=${ignoreLongPress} @click=${() => attempt('Check Off', () => checkGroup(groupName))}>
      ${content} ${icon(hasTickBox ? tickBoxIcon : 'tasks')}
    </button>`;
}
