import { html, nothing } from 'lit';
import { photoBadge } from '#core/media/photos/itemPhotos';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { noTickBox, tickBox } from '#core/view/lists/tickBox';
import { activeItem, getTickableIds, setTicks } from '#forms/inventory/list/activeLine';
import { createRowToolbars } from '#forms/inventory/list/rowCommands';
import { formatDetails, formatQuantity, formatTotal, getItemColour } from '#forms/inventory/list/rowTexts';
import { getGroupColumn } from '#forms/inventory/list/sortAndGroup';
import { destColour } from '#forms/inventory/places/destColour';
import { type InventoryItem, isProduct } from '#forms/inventory/state/line';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { formatSum, getGroupSum, shouldShowVolumes } from '#forms/inventory/totals/summary';
import { nameWithQuantity } from '#records/items/quantityOf';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

/*
 * `row`, `rowClass`, `actions`, `expansion` and `header` are the `RowTemplate` of the list in `views/inventory`.
 *
 * The list shows the items that were estimated in the survey (mode "E"), or the actual ones, which were packed and
 * labelled ("A"). For an asset job, it shows the products of a corporate client and their single pieces (always "A").
 */

const tickBoxFor = (name: string, isTicked: boolean, getIds: () => number[]) =>
  tickBox(translate('Select %1', name), isTicked, (willBeTicked) => setTicks(getIds(), willBeTicked));

const quantityAndTotal = (quantity: string | number, total: string) =>
  html`<span class="inventQty">${quantity}</span> <span class="inventTotal">${total}</span>`;

/** The server can't store numbers with more than four digits. */
const itemNumber = ({ rcno: number }: InventoryItem) =>
  number.length > 4
    ? html`<small class="inventNumber">${translate('Number Too Large')}</small>`
    : html`<span class="inventNumber">${number}</span>`;

/** Actual items are usually listed one by one. If there are several, the quantity is part of the name: "4 × Chair". */
const hasQuantityColumn = (item: InventoryItem) => inventoryState.mode === 'E' || isProduct(item);

/** `conditionSetting` is the name of the setting that decides whether the details include the condition. */
export const createRowTemplate = (conditionSetting: string) => (item: InventoryItem) => {
  const { isAssetJob, mode } = inventoryState;
  const hasNumber = mode === 'A' && !isAssetJob;
  const hasPhotos = !!photoBadge(item);
  const photoSign = () =>
    html`<span class="inventPhoto" role="img" aria-label=${translate('Images')}>${icon('camera')}</span>`;
  return html`
  ${isAssetJob ? nothing : swatch(getItemColour(item))}
  ${hasNumber ? itemNumber(item) : nothing}
  <div><b>${hasQuantityColumn(item) ? translate(item.rcdesc) : nameWithQuantity(item)}</b> <span class="sub">${formatDetails(item, conditionSetting)}</span></div>
  ${hasPhotos ? photoSign() : nothing}
  ${hasQuantityColumn(item) ? quantityAndTotal(formatQuantity(item), formatTotal(item)) : nothing}`;
};

export const row = createRowTemplate('InventoryShowCondition');

export function actions(item: InventoryItem) {
  if (isVoided(item)) return noTickBox;
  const { tableID: id, rcdesc: name, rcno: number } = item;
  return tickBoxFor(`${translate(name)} ${number}`.trim(), inventoryItems.ticks.has(id), () => [id]);
}

/** The buttons are hidden while other items are ticked, because the actions then apply to the ticked items. */
export function expansion(item: InventoryItem) {
  const areOthersTicked = () => inventoryItems.tickedIds().some((id) => id !== item.tableID);
  const isExpanded = activeItem.isExpanded && (inventoryState.isAssetJob || !areOthersTicked());
  return isExpanded ? html`${createRowToolbars(item).map(toolbar)}` : nothing;
}

export function rowClass(item: InventoryItem): string {
  if (isVoided(item)) return 'voided';
  const isItemOfProduct = inventoryState.isAssetJob && !isProduct(item);
  return isItemOfProduct ? 'asset' : '';
}

function groupTickBox(groupName: string, rows: readonly InventoryItem[]) {
  const ids = getTickableIds(rows);
  const tickedIds = new Set(inventoryItems.ticks.keys);
  if (!ids.length) return noTickBox;
  const isGroupTicked = tickedIds.size > 0 && ids.every((id) => tickedIds.has(id));
  return tickBoxFor(groupName, isGroupTicked, () => ids);
}

export function header(groupName: string, rows: readonly InventoryItem[]) {
  const groupColumn = getGroupColumn();
  const isDestination = groupColumn === 'rcto';
  const name = translate(groupColumn ? groupName || 'None' : 'Inventory');
  const sum = getGroupSum(groupColumn, groupName);
  return html`
    ${isDestination ? swatch(destColour(groupName)) : nothing}
    <b>${name}</b> ${quantityAndTotal(sum.qty, shouldShowVolumes() ? formatSum(sum) : '')}
    ${inventoryState.isAssetJob ? noTickBox : groupTickBox(name, rows)}`;
}
