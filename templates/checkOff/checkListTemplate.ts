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

// `row`, `rowClass`, `actions` and `header` are the `RowTemplate` of the tiles in `views/checkList`.

interface TileStatus {
  className: string;
  icon: string;
  name: string;
}

/** "M" is missing, "D" not delivered, "C" not collected. */
const problemIcons = { M: 'problem', D: 'close', C: 'void' };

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

export const rowClass = (item: CheckOffItem): string =>
  `${isUnknown(item) ? 'checkUnknown' : ''} ${findStatus(item)?.className ?? ''}`;

const smallText = (text?: string) => (text ? html`<span class="sub">${text}</span>` : nothing);

/** Items of different lots (rolls of labels) can have the same number, so the tile shows the colour of the lot. */
const lotColourDot = ({ rclot: colourName }: CheckOffItem) =>
  colourName
    ? html`<i class="checkLot" role="img" aria-label=${colourName} style=${styleMap({ backgroundColor: lotColour(colourName) })}></i>`
    : nothing;

/** The comment of the current check may be the same as the note that the "Condition" button edits. */
function notesOf(item: CheckOffItem) {
  const { comment: commentColumn } = columnsOfCheck(checkOffState.checkNumber);
  return [...new Set([item[commentColumn], item[conditionNoteColumn()]])];
}

function description(item: CheckOffItem) {
  const { rclot: lotColourName, rctag: lotNumber } = item;
  return html`
    <div>
      <span class="checkDesc">${nameWithQuantity(item)}</span>
      ${smallText(joinWithDashes(lotColourName, lotNumber))} ${notesOf(item).map(smallText)} ${checkOffSettings.hasLocations() ? smallText(locationOf(item)) : nothing}
    </div>`;
}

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

export const actions = (item: CheckOffItem) =>
  checkOffLayout.mode === 'Small'
    ? nothing
    : html`
      ${button({ text: 'Edit', icon: 'edit', iconOnly: true, run: () => openItemEditor(item.tableID) })}
      ${button({ text: 'Condition', icon: 'condition', iconOnly: true, run: () => editCondition(item) })}
      ${button({ text: 'Photo', icon: 'camera', iconOnly: true, run: () => media.addPhoto(item.tableID, 'Remcost') })}`;

/**
 * The items are grouped by destination, or by container if the company checks off whole containers. A tap on the header
 * then ticks all items in the container.
 */
export function header(groupName: string, items: readonly CheckOffItem[]) {
  const { count: tickedCount = 0, total = 0 } = tileGroupCounts.value.get(groupName) ?? {};
  const content = html`
    <i class="checkSwatch" style="background: ${destColour(groupName) || 'lightgrey'}"></i>
    <span>${translate(groupName || 'Blank')}</span> <span>(${tickedCount} ${translate('of')} ${total})</span>`;
  if (!checkOffSettings.isCheckedByContainer()) return html`<div class="checkGroup">${content}</div>`;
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
