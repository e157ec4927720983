import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { editItemAndOfferSync } from '../assets/products';
import { recordItemOfTap, recordTap } from '../catalogue/lastTap';
import { refreshJob } from '../job/refresh';
import { activateItem } from '../list/activeLine';
import { inventoryItems } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { addInventoryItems, getNewItemDefaults } from './addLines';

/** Products have no barcodes. Only their items do. */
const newProductRequest: InventoryAddWrapper = { newProduct: 'Y', estAct: 'E', barcode: '', forceType: 'Object' };

/** Returns a function that selects the new item in the list, and may open its form. */
export async function storeManualItem(name: string, scannedLabel?: InventoryAddWrapper): Promise<() => Promise<void>> {
  const { isAssetJob } = inventoryState;
  const visit = currentVisit();
  const isNewProduct = isAssetJob && name !== 'New Item';
  const request = { ...getNewItemDefaults(), ...(scannedLabel ?? (isNewProduct && newProductRequest)) };
  const item = { ctype: isAssetJob ? 'Object' : 'Furniture', cdesc: name };
  recordTap();
  const [id] = await visit.throwIfEnded(inventoryItems.write((writer) => addInventoryItems(writer, [item], request)));
  if (id) recordItemOfTap(id);
  return async () => {
    const hasLeftPage = visit.hasEnded;
    if (!id || hasLeftPage) return;
    activateItem(id);
    // A product always needs a name of its own, so its form opens if the user hasn't typed one.
    if (inventorySettings.shouldOpenEditor() || name === 'New Product') await editItemAndOfferSync(id, { isNew: true });
    else if (isAssetJob) await refreshJob();
  };
}

export const addManualItem = async (...item: Parameters<typeof storeManualItem>): Promise<void> => {
  const showNewItem = await storeManualItem(...item);
  await showNewItem();
};
