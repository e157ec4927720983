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

/** On a phone, the inventory list is hidden, so the row also has the quantity or the item number. */
export function row(entry: CatalogueEntry) {
  const quantityOrNumber = inventoryState.isPhone && formatQuantityOrNumber(entry);
  return html`
    <div><b>${translate(entry.cdesc)}</b></div>
    ${quantityOrNumber ? html`<span class="furnitureNum">${quantityOrNumber}</span>` : nothing}
    ${isVolumeShown() && !canIncreaseVolume() ? volume(entry) : nothing}`;
}

export function actions(entry: CatalogueEntry) {
  if (!isVolumeShown() || !canIncreaseVolume()) return nothing;
  const increaseVolume = createVolumeCommand(entry);
  return increaseVolume ? button(increaseVolume, 'furnitureVol') : volume(entry);
}

/** These buttons aren't in the rows of the catalogue, so that the rows don't move while the user taps quickly. */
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
