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
  isChecked,
  isInOtherCheck,
  isLeftToCheck,
  locationOf,
  noteColumn,
} from '#forms/checkOff/state/checkResults';
import { groupCounts } from '#forms/checkOff/state/counts';
import { layout } from '#forms/checkOff/state/layout';
import type { CheckOffLine } from '#forms/checkOff/state/line';
import { checkOffSettings, checkOffState } from '#forms/checkOff/state/screen';
import { destColour, lotColour } from '#forms/inventory/places/destColour';
import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { isUnknown } from '#records/items/placeholders';
import { nameWithQuantity } from '#records/items/quantityOf';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

interface Sign {
  look: string;
  icon: string;
  word: string;
}

const troubleIcons = { M: 'problem', D: 'close', C: 'void' };

function signOf(line: CheckOffLine): Sign | undefined {
  if (isInOtherCheck(line)) return { look: 'checkElsewhere', icon: 'locked', word: 'In another check' };
  if (isChecked(line)) return { look: 'checkY', icon: 'check', word: 'Checked' };
  for (const { letter, column, name } of problemTypes) {
    const sign = { look: `check${letter}`, icon: troubleIcons[letter], word: name };
    if (checkResultOf.value(line) === letter) return sign;
    if (checkOffSettings.isPerEntry() && line[column] === 'Y') return { ...sign, look: `${sign.look} checkEarlier` };
  }
  const [earlier] = problemsOfItem(line);
  if (earlier) return { look: '', icon: troubleIcons[earlier.letter], word: earlier.name };
  return isUnknown(line) ? { look: '', icon: 'help', word: 'Unknown Item' } : undefined;
}

export const rowClass = (line: CheckOffLine): string =>
  `${isUnknown(line) ? 'checkUnknown' : ''} ${signOf(line)?.look ?? ''}`;

const note = (text?: string) => (text ? html`<span class="sub">${text}</span>` : nothing);

/** Two rolls of labels may have the same numbers. */
const lot = ({ rclot }: CheckOffLine) =>
  rclot
    ? html`<i class="checkLot" role="img" aria-label=${rclot} style=${styleMap({ backgroundColor: lotColour(rclot) })}></i>`
    : nothing;

/** What the check says of the piece, and what was noted with the piece itself. */
const notesOf = (line: CheckOffLine) => [
  ...new Set([line[columnsOfCheck(checkOffState.num).comment], line[noteColumn()]]),
];

const description = (line: CheckOffLine) => html`
  <div>
    <span class="checkDesc">${nameWithQuantity(line)}</span>
    ${note(joinWithDashes(line.rclot, line.rctag))} ${notesOf(line).map(note)} ${checkOffSettings.hasLocations() ? note(locationOf(line)) : nothing}
  </div>`;

export function row(line: CheckOffLine) {
  const [label, sign] = [checkOffData.labelOf(line), signOf(line)];
  return html`
    <span class="checkLabel">
      <b class=${label.length > 5 ? 'checkLong' : ''}>${label || '–'}</b> ${lot(line)}
      ${sign ? html`<span role="img" aria-label=${translate(sign.word)}>${icon(sign.icon)}</span>` : nothing}
    </span>
    ${layout.mode === 'Small' ? nothing : description(line)}`;
}

export const actions = (line: CheckOffLine) =>
  layout.mode === 'Small'
    ? nothing
    : html`
      ${button({ text: 'Edit', icon: 'edit', iconOnly: true, run: () => openItemEditor(line.tableID) })}
      ${button({ text: 'Condition', icon: 'condition', iconOnly: true, run: () => editCondition(line) })}
      ${button({ text: 'Photo', icon: 'camera', iconOnly: true, run: () => media.addPhoto(line.tableID, 'Remcost') })}`;

export function header(value: string, lines: readonly CheckOffLine[]) {
  const { count = 0, total = 0 } = groupCounts.value.get(value) ?? {};
  const content = html`
    <i class="checkSwatch" style="background: ${destColour(value) || 'lightgrey'}"></i>
    <span>${translate(value || 'Blank')}</span> <span>(${count} ${translate('of')} ${total})</span>`;
  if (!checkOffSettings.isByContainer()) return html`<div class="checkGroup">${content}</div>`;
  const hasBox = checkOffSettings.isPerEntry();
  const isDone = hasBox && lines.some(isChecked) && !lines.some(isLeftToCheck);
  return html`
    <button type="button" class="checkGroup" role=${hasBox ? 'checkbox' : nothing} aria-checked=${hasBox ? isDone : nothing}
      @pointerdown=${longPressHandler(() => {})} @click=${() => attempt('Check Off', () => checkGroup(value))}>
      ${content} ${icon(hasBox ? (isDone ? 'ticked' : 'unticked') : 'tasks')}
    </button>`;
}
