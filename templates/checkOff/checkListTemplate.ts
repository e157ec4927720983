import { html, nothing } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { media } from '#core/media/media';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { onHold } from '#core/view/controls/touch';
import { attempt } from '#core/view/layers/attempt';
import { checkGroup } from '#forms/checkOff/checking/selectItem';
import { edit, editCondition } from '#forms/checkOff/items/itemActions';
import { groupCounts } from '#forms/checkOff/state/counts';
import { layout } from '#forms/checkOff/state/layout';
import type { Line } from '#forms/checkOff/state/line';
import { isChecked, isElsewhere, isOpen, letterOf, locationOf, noteColumn, stock } from '#forms/checkOff/state/marks';
import { screen, uses } from '#forms/checkOff/state/screen';
import { destColour, lotColour } from '#forms/inventory/places/destColour';
import { markColumns } from '#records/items/checks/checkColumns';
import { troubles, troublesOf } from '#records/items/checks/troubles';
import { countedName } from '#records/items/pieceCount';
import { isUnknown } from '#records/items/standIns';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

interface Sign {
  look: string;
  icon: string;
  word: string;
}

const troubleIcons = { M: 'problem', D: 'close', C: 'void' };

function signOf(line: Line): Sign | undefined {
  if (isElsewhere(line)) return { look: 'checkElsewhere', icon: 'locked', word: 'In another check' };
  if (isChecked(line)) return { look: 'checkY', icon: 'check', word: 'Checked' };
  for (const { letter, column, name } of troubles) {
    const sign = { look: `check${letter}`, icon: troubleIcons[letter], word: name };
    if (letterOf.value(line) === letter) return sign;
    if (uses.visits() && line[column] === 'Y') return { ...sign, look: `${sign.look} checkEarlier` };
  }
  const [earlier] = troublesOf(line);
  if (earlier) return { look: '', icon: troubleIcons[earlier.letter], word: earlier.name };
  return isUnknown(line) ? { look: '', icon: 'help', word: 'Unknown Item' } : undefined;
}

export const look = (line: Line): string => `${isUnknown(line) ? 'checkUnknown' : ''} ${signOf(line)?.look ?? ''}`;

const note = (text?: string) => (text ? html`<span class="sub">${text}</span>` : nothing);

/** Two rolls of labels may have the same numbers. */
const lot = ({ rclot }: Line) =>
  rclot
    ? html`<i class="checkLot" role="img" aria-label=${rclot} style=${styleMap({ backgroundColor: lotColour(rclot) })}></i>`
    : nothing;

/** What the check says of the piece, and what was noted with the piece itself. */
const notesOf = (line: Line) => [...new Set([line[markColumns(screen.num).comment], line[noteColumn()]])];

const description = (line: Line) => html`
  <div>
    <span class="checkDesc">${countedName(line)}</span>
    ${note(dashed(line.rclot, line.rctag))} ${notesOf(line).map(note)} ${uses.locations() ? note(locationOf(line)) : nothing}
  </div>`;

export function row(line: Line) {
  const [label, sign] = [stock.labelOf(line), signOf(line)];
  return html`
    <span class="checkLabel">
      <b class=${label.length > 5 ? 'checkLong' : ''}>${label || '–'}</b> ${lot(line)}
      ${sign ? html`<span role="img" aria-label=${translate(sign.word)}>${icon(sign.icon)}</span>` : nothing}
    </span>
    ${layout.mode === 'Small' ? nothing : description(line)}`;
}

export const actions = (line: Line) =>
  layout.mode === 'Small'
    ? nothing
    : html`
      ${button({ text: 'Edit', icon: 'edit', iconOnly: true, run: () => edit(line.tableID) })}
      ${button({ text: 'Condition', icon: 'condition', iconOnly: true, run: () => editCondition(line) })}
      ${button({ text: 'Photo', icon: 'camera', iconOnly: true, run: () => media.addPhoto(line.tableID, 'Remcost') })}`;

export function header(value: string, lines: readonly Line[]) {
  const { count = 0, total = 0 } = groupCounts.value.get(value) ?? {};
  const content = html`
    <i class="checkSwatch" style="background: ${destColour(value) || 'lightgrey'}"></i>
    <span>${translate(value || 'Blank')}</span> <span>(${count} ${translate('of')} ${total})</span>`;
  if (!uses.containers()) return html`<div class="checkGroup">${content}</div>`;
  const hasBox = uses.visits();
  const isDone = hasBox && lines.some(isChecked) && !lines.some(isOpen);
  return html`
    <button type="button" class="checkGroup" role=${hasBox ? 'checkbox' : nothing} aria-checked=${hasBox ? isDone : nothing}
      @pointerdown=${onHold(() => {})} @click=${() => attempt('Check Off', () => checkGroup(value))}>
      ${content} ${icon(hasBox ? (isDone ? 'ticked' : 'unticked') : 'tasks')}
    </button>`;
}
