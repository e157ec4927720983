import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import type { CatalogueEntry } from '#forms/inventory/catalogue/catalogue';
import {
  canIncreaseVolume,
  createLastAddedItemCommands,
  createVolumeCommand,
  formatCatalogueVolume,
  formatQuantityOrNumber,
  getLastAddedItem,
  isVolumeShown,
} from '#forms/inventory/catalogue/entryRows';
import { inventoryState } from '#forms/inventory/state/screen';
import { translate } from '#session/language/translation';

const volume = (entry: CatalogueEntry) => html`<span class="furnitureVol">${formatCatalogueVolume(entry)}</span>`;

/**
 * A row of the catalogue, from which the user adds furniture to the inventory. On a phone, it also has the quantity or
 * item number, because the inventory list is hidden there.
 */
export function row(entry: CatalogueEntry) {
  const quantityOrNumber = inventoryState.isPhone && formatQuantityOrNumber(entry);
  return html`
    <div><b>${translate(entry.cdesc)}</b></div>
    ${quantityOrNumber ? html`<span class="furnitureNum">${quantityOrNumber}</span>` : nothing}
    ${isVolumeShown() && !canIncreaseVolume() ? volume(entry) : nothing}`;
}

/**
 * The volume at the end of a row of the catalogue. It becomes a button if the selected item was added from this row. A
 * tap then makes the item larger.
 */
export function actions(entry: CatalogueEntry) {
  if (!isVolumeShown() || !canIncreaseVolume()) return nothing;
  const increaseVolume = createVolumeCommand(entry);
  return increaseVolume ? button(increaseVolume, 'furnitureVol') : volume(entry);
}

/**
 * The number, name and buttons of the item that the user has added by the last tap on the catalogue. They are below the
 * catalogue and not in its rows, so that the rows don't move while the user taps quickly.
 */
export function lastAddedItemToolbar() {
  const item = getLastAddedItem();
  const itemNumber = item?.rcno;
  const numberPrefix = itemNumber ? `${itemNumber}. ` : '';
  const numberAndName = item ? `${numberPrefix}${translate(item.rcdesc)}` : '';
  return html`
    <div id="inventTapped" class="expansion">
      <b>${numberAndName || translate('No Inventory Item Selected')}</b>
      ${item ? toolbar(createLastAddedItemCommands(item)) : nothing}
    </div>`;
}
