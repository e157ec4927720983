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
import type { CheckOffLine } from '#forms/checkOff/state/line';
import { checkOffSettings, checkOffState } from '#forms/checkOff/state/screen';
import { destColour, lotColour } from '#forms/inventory/places/destColour';
import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { isUnknown } from '#records/items/placeholders';
import { nameWithQuantity } from '#records/items/quantityOf';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** The status that a tile shows: the class that colours the tile, an icon, and its name for screen readers. */
interface TileStatus {
  className: string;
  icon: string;
  name: string;
}

/** The icons of the results "M" (missing), "D" (not delivered) and "C" (not collected). */
const problemIcons = { M: 'problem', D: 'close', C: 'void' };

/**
 * Returns the status that the tile of an item shows: "Checked", or a problem that this check or an earlier one has
 * reported, such as "Missing". Returns undefined for an item that still has to be checked.
 */
function findStatus(line: CheckOffLine): TileStatus | undefined {
  if (isTickedInOtherCheck(line)) return { className: 'checkElsewhere', icon: 'locked', name: 'In another check' };
  if (isChecked(line)) return { className: 'checkY', icon: 'check', name: 'Checked' };
  for (const { letter, column, name } of problemTypes) {
    const status = { className: `check${letter}`, icon: problemIcons[letter], name };
    if (checkResultOf.value(line) === letter) return status;
    if (checkOffSettings.hasCheckPerDiaryEntry() && line[column] === 'Y')
      return { ...status, className: `${status.className} checkEarlier` };
  }
  const [earlierProblem] = problemsOfItem(line);
  if (earlierProblem) return { className: '', icon: problemIcons[earlierProblem.letter], name: earlierProblem.name };
  return isUnknown(line) ? { className: '', icon: 'help', name: 'Unknown Item' } : undefined;
}

export const rowClass = (line: CheckOffLine): string =>
  `${isUnknown(line) ? 'checkUnknown' : ''} ${findStatus(line)?.className ?? ''}`;

const smallText = (text?: string) => (text ? html`<span class="sub">${text}</span>` : nothing);

/** A dot in the colour of the item's lot. It tells items apart if two rolls of labels have the same numbers. */
const lotDot = ({ rclot }: CheckOffLine) =>
  rclot
    ? html`<i class="checkLot" role="img" aria-label=${rclot} style=${styleMap({ backgroundColor: lotColour(rclot) })}></i>`
    : nothing;

/**
 * Returns the comment of the current check, and the note that the "Condition" button edits, unless they are the same.
 */
const notesOf = (line: CheckOffLine) => [
  ...new Set([line[columnsOfCheck(checkOffState.checkNumber).comment], line[conditionNoteColumn()]]),
];

const description = (line: CheckOffLine) => html`
  <div>
    <span class="checkDesc">${nameWithQuantity(line)}</span>
    ${smallText(joinWithDashes(line.rclot, line.rctag))} ${notesOf(line).map(smallText)} ${checkOffSettings.hasLocations() ? smallText(locationOf(line)) : nothing}
  </div>`;

/** The tile of an item: its number or barcode, its status, and a description unless the tiles are small. */
export function row(line: CheckOffLine) {
  const label = checkOffData.labelOf(line);
  const status = findStatus(line);
  return html`
    <span class="checkLabel">
      <b class=${label.length > 5 ? 'checkLong' : ''}>${label || '–'}</b> ${lotDot(line)}
      ${status ? html`<span role="img" aria-label=${translate(status.name)}>${icon(status.icon)}</span>` : nothing}
    </span>
    ${checkOffLayout.mode === 'Small' ? nothing : description(line)}`;
}

/** The buttons of a tile. Small tiles have no room for them. */
export const actions = (line: CheckOffLine) =>
  checkOffLayout.mode === 'Small'
    ? nothing
    : html`
      ${button({ text: 'Edit', icon: 'edit', iconOnly: true, run: () => openItemEditor(line.tableID) })}
      ${button({ text: 'Condition', icon: 'condition', iconOnly: true, run: () => editCondition(line) })}
      ${button({ text: 'Photo', icon: 'camera', iconOnly: true, run: () => media.addPhoto(line.tableID, 'Remcost') })}`;

/**
 * The header of a group of tiles, such as "Storage (3 of 12)". The tiles are grouped by destination or, if the company
 * checks off by container, by container. A tap on the header of a container ticks all items in it.
 */
export function header(groupName: string, lines: readonly CheckOffLine[]) {
  const { count = 0, total = 0 } = tileGroupCounts.value.get(groupName) ?? {};
  const content = html`
    <i class="checkSwatch" style="background: ${destColour(groupName) || 'lightgrey'}"></i>
    <span>${translate(groupName || 'Blank')}</span> <span>(${count} ${translate('of')} ${total})</span>`;
  if (!checkOffSettings.isCheckedByContainer()) return html`<div class="checkGroup">${content}</div>`;
  const hasTickBox = checkOffSettings.hasCheckPerDiaryEntry();
  const isTicked = hasTickBox && lines.some(isChecked) && !lines.some(isLeftToCheck);
  return html`
    <button type="button" class="checkGroup" role=${hasTickBox ? 'checkbox' : nothing} aria-checked=${hasTickBox ? isTicked : nothing}
      @pointerdown=${longPressHandler(() => {})} @click=${() => attempt('Check Off', () => checkGroup(groupName))}>
      ${content} ${icon(hasTickBox ? (isTicked ? 'ticked' : 'unticked') : 'tasks')}
    </button>`;
}
