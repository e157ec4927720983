import { html, nothing } from 'lit';
import { photoBadge } from '#core/media/photos/itemPhotos';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { noTickBox, tickBox } from '#core/view/lists/tickBox';
import { activeLine, getTickableIds, setTicks } from '#forms/inventory/list/activeLine';
import { createRowToolbars } from '#forms/inventory/list/rowCommands';
import { formatDetails, formatQuantity, formatTotal, getLineColour } from '#forms/inventory/list/rowTexts';
import { getGroupColumn } from '#forms/inventory/list/sortAndGroup';
import { destColour } from '#forms/inventory/places/destColour';
import { isProduct, type Line } from '#forms/inventory/state/line';
import { lines } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { formatSum, getGroupSum, shouldShowVolumes } from '#forms/inventory/totals/summary';
import { nameWithQuantity } from '#records/items/quantityOf';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

const lineTick = (name: string, isTicked: boolean, ids: () => number[]) =>
  tickBox(translate('Select %1', name), isTicked, (on) => setTicks(ids(), on));

const figures = (quantity: string | number, total: string) =>
  html`<span class="inventQty">${quantity}</span> <span class="inventTotal">${total}</span>`;

const number = ({ rcno }: Line) =>
  rcno.length > 4
    ? html`<small class="inventNumber">${translate('Number Too Large')}</small>`
    : html`<span class="inventNumber">${rcno}</span>`;

const showsCount = (line: Line) => inventoryState.mode === 'E' || isProduct(line);

/** The list and the window of the current room each have a setting that shows the condition. */
export const createRowTemplate = (conditionSetting: string) => (line: Line) =>
  html`
  ${inventoryState.isAssetJob ? nothing : swatch(getLineColour(line))}
  ${inventoryState.mode === 'A' && !inventoryState.isAssetJob ? number(line) : nothing}
  <div><b>${showsCount(line) ? translate(line.rcdesc) : nameWithQuantity(line)}</b> <span class="sub">${formatDetails(line, conditionSetting)}</span></div>
  ${photoBadge(line) ? html`<span class="inventPhoto" role="img" aria-label=${translate('Images')}>${icon('camera')}</span>` : nothing}
  ${showsCount(line) ? figures(formatQuantity(line), formatTotal(line)) : nothing}`;

export const row = createRowTemplate('InventoryShowCondition');

export const actions = (line: Line) =>
  isVoided(line)
    ? noTickBox
    : lineTick(`${translate(line.rcdesc)} ${line.rcno}`.trim(), lines.ticks.has(line.tableID), () => [line.tableID]);

/** While others are ticked, what is done is done to them. */
export const expansion = (line: Line) =>
  activeLine.isExpanded && (inventoryState.isAssetJob || lines.tickedIds().every((id) => id === line.tableID))
    ? html`${createRowToolbars(line).map(toolbar)}`
    : nothing;

export const rowClass = (line: Line) =>
  isVoided(line) ? 'voided' : inventoryState.isAssetJob && !isProduct(line) ? 'asset' : '';

function tickAll(name: string, rows: readonly Line[]) {
  const [ids, ticked] = [getTickableIds(rows), new Set(lines.ticks.keys)];
  if (!ids.length) return noTickBox;
  return lineTick(name, ticked.size > 0 && ids.every((id) => ticked.has(id)), () => ids);
}

export function header(value: string, rows: readonly Line[]) {
  const name = translate(getGroupColumn() ? value || 'None' : 'Inventory');
  const sum = getGroupSum(getGroupColumn(), value);
  return html`
    ${getGroupColumn() === 'rcto' ? swatch(destColour(value)) : nothing}
    <b>${name}</b> ${figures(sum.qty, shouldShowVolumes() ? formatSum(sum) : '')}
    ${inventoryState.isAssetJob ? noTickBox : tickAll(name, rows)}`;
}
