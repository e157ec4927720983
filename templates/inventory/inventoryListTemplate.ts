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
import { type InventoryLine, isProduct } from '#forms/inventory/state/line';
import { inventoryLines } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { formatSum, getGroupSum, shouldShowVolumes } from '#forms/inventory/totals/summary';
import { nameWithQuantity } from '#records/items/quantityOf';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

const tickBoxFor = (name: string, isTicked: boolean, getIds: () => number[]) =>
  tickBox(translate('Select %1', name), isTicked, (willBeTicked) => setTicks(getIds(), willBeTicked));

const quantityAndTotal = (quantity: string | number, total: string) =>
  html`<span class="inventQty">${quantity}</span> <span class="inventTotal">${total}</span>`;

const itemNumber = ({ rcno }: InventoryLine) =>
  rcno.length > 4
    ? html`<small class="inventNumber">${translate('Number Too Large')}</small>`
    : html`<span class="inventNumber">${rcno}</span>`;

const isQuantityShown = (line: InventoryLine) => inventoryState.mode === 'E' || isProduct(line);

/**
 * Returns the template for a row of the inventory. The list and the window "Current Room" have different settings for
 * whether the condition of the items is shown. `conditionSetting` is the name of the setting.
 */
export const createRowTemplate = (conditionSetting: string) => (line: InventoryLine) =>
  html`
  ${inventoryState.isAssetJob ? nothing : swatch(getLineColour(line))}
  ${inventoryState.mode === 'A' && !inventoryState.isAssetJob ? itemNumber(line) : nothing}
  <div><b>${isQuantityShown(line) ? translate(line.rcdesc) : nameWithQuantity(line)}</b> <span class="sub">${formatDetails(line, conditionSetting)}</span></div>
  ${photoBadge(line) ? html`<span class="inventPhoto" role="img" aria-label=${translate('Images')}>${icon('camera')}</span>` : nothing}
  ${isQuantityShown(line) ? quantityAndTotal(formatQuantity(line), formatTotal(line)) : nothing}`;

export const row = createRowTemplate('InventoryShowCondition');

export const actions = (line: InventoryLine) =>
  isVoided(line)
    ? noTickBox
    : tickBoxFor(`${translate(line.rcdesc)} ${line.rcno}`.trim(), inventoryLines.ticks.has(line.tableID), () => [
        line.tableID,
      ]);

/**
 * The buttons below the active line. They are hidden while other lines are ticked, because actions then apply to those.
 */
export const expansion = (line: InventoryLine) =>
  activeLine.isExpanded && (inventoryState.isAssetJob || inventoryLines.tickedIds().every((id) => id === line.tableID))
    ? html`${createRowToolbars(line).map(toolbar)}`
    : nothing;

export const rowClass = (line: InventoryLine) =>
  isVoided(line) ? 'voided' : inventoryState.isAssetJob && !isProduct(line) ? 'asset' : '';

/** The box that ticks all lines of a group at once. */
function groupTickBox(groupName: string, rows: readonly InventoryLine[]) {
  const ids = getTickableIds(rows);
  const tickedIds = new Set(inventoryLines.ticks.keys);
  if (!ids.length) return noTickBox;
  const isGroupTicked = tickedIds.size > 0 && ids.every((id) => tickedIds.has(id));
  return tickBoxFor(groupName, isGroupTicked, () => ids);
}

/** The header of a group of lines, such as a room, with its total. `value` is the name of the room or destination. */
export function header(value: string, rows: readonly InventoryLine[]) {
  const name = translate(getGroupColumn() ? value || 'None' : 'Inventory');
  const sum = getGroupSum(getGroupColumn(), value);
  return html`
    ${getGroupColumn() === 'rcto' ? swatch(destColour(value)) : nothing}
    <b>${name}</b> ${quantityAndTotal(sum.qty, shouldShowVolumes() ? formatSum(sum) : '')}
    ${inventoryState.isAssetJob ? noTickBox : groupTickBox(name, rows)}`;
}
