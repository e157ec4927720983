import { html, nothing } from 'lit';
import { photoBadge } from '#core/media/photos/piecePhotos';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { noTickBox, tickBox } from '#core/view/lists/tickBox';
import { groupColumn } from '#forms/inventory/list/arrangement';
import { focus, tick, tickable } from '#forms/inventory/list/focus';
import { rowBars } from '#forms/inventory/list/rowCommands';
import { colourOf, detailsOf, quantityOf, totalOf } from '#forms/inventory/list/rowFigures';
import { destColour } from '#forms/inventory/places/destColour';
import { isProduct, type Line } from '#forms/inventory/state/line';
import { lines } from '#forms/inventory/state/lines';
import { screen } from '#forms/inventory/state/screen';
import { figureOf, showsFigures, sumOfGroup } from '#forms/inventory/totals/summary';
import { countedName } from '#records/items/pieceCount';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

const lineTick = (name: string, isTicked: boolean, ids: () => number[]) =>
  tickBox(translate('Select %1', name), isTicked, (on) => tick(ids(), on));

const figures = (quantity: string | number, total: string) =>
  html`<span class="inventQty">${quantity}</span> <span class="inventTotal">${total}</span>`;

const number = ({ rcno }: Line) =>
  rcno.length > 4
    ? html`<small class="inventNumber">${translate('Number Too Large')}</small>`
    : html`<span class="inventNumber">${rcno}</span>`;

const showsCount = (line: Line) => screen.mode === 'E' || isProduct(line);

/** The list and the window of the current room each have a setting that shows the condition. */
export const rowWith = (conditionSetting: string) => (line: Line) =>
  html`
  ${screen.isAssets ? nothing : swatch(colourOf(line))}
  ${screen.mode === 'A' && !screen.isAssets ? number(line) : nothing}
  <div><b>${showsCount(line) ? translate(line.rcdesc) : countedName(line)}</b> <span class="sub">${detailsOf(line, conditionSetting)}</span></div>
  ${photoBadge(line) ? html`<span class="inventPhoto" role="img" aria-label=${translate('Images')}>${icon('camera')}</span>` : nothing}
  ${showsCount(line) ? figures(quantityOf(line), totalOf(line)) : nothing}`;

export const row = rowWith('InventoryShowCondition');

export const actions = (line: Line) =>
  isVoided(line)
    ? noTickBox
    : lineTick(`${translate(line.rcdesc)} ${line.rcno}`.trim(), lines.ticks.has(line.tableID), () => [line.tableID]);

/** While others are ticked, what is done is done to them. */
export const expansion = (line: Line) =>
  focus.isOpen && (screen.isAssets || lines.ticked().every((id) => id === line.tableID))
    ? html`${rowBars(line).map(toolbar)}`
    : nothing;

export const look = (line: Line) => (isVoided(line) ? 'voided' : screen.isAssets && !isProduct(line) ? 'asset' : '');

function tickAll(name: string, rows: readonly Line[]) {
  const [ids, ticked] = [tickable(rows), new Set(lines.ticks.all)];
  if (!ids.length) return noTickBox;
  return lineTick(name, ticked.size > 0 && ids.every((id) => ticked.has(id)), () => ids);
}

export function header(value: string, rows: readonly Line[]) {
  const name = translate(groupColumn() ? value || 'None' : 'Inventory');
  const sum = sumOfGroup(groupColumn(), value);
  return html`
    ${groupColumn() === 'rcto' ? swatch(destColour(value)) : nothing}
    <b>${name}</b> ${figures(sum.qty, showsFigures() ? figureOf(sum) : '')}
    ${screen.isAssets ? noTickBox : tickAll(name, rows)}`;
}
