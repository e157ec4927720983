import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { editLine } from '../assets/products';
import { recordLineOfTap, recordTap } from '../catalogue/lastTap';
import { refreshJob } from '../job/refresh';
import { activateLine } from '../list/activeLine';
import { lines } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { addLines, getNewLineDefaults } from './addLines';

const newProduct: InventoryAddWrapper = { newProduct: 'Y', estAct: 'E', barcode: '', forceType: 'Object' };

/** Stores a line that no catalogue has: typed, or with what a scan says of it. Answers what shows it to the user. */
export async function storeManualItem(cdesc: string, scanned?: InventoryAddWrapper): Promise<() => Promise<void>> {
  const [{ isAssetJob }, visit] = [inventoryState, currentVisit()];
  const request = { ...getNewLineDefaults(), ...(scanned ?? (isAssetJob && cdesc !== 'New Item' && newProduct)) };
  const item = { ctype: isAssetJob ? 'Object' : 'Furniture', cdesc };
  recordTap();
  const [id] = await visit.throwIfEnded(lines.write((writer) => addLines(writer, [item], request)));
  if (id) recordLineOfTap(id);
  return async () => {
    if (!id || visit.hasEnded) return;
    activateLine(id);
    if (inventorySettings.shouldOpenEditor() || cdesc === 'New Product') await editLine(id, { isNew: true });
    else if (isAssetJob) await refreshJob();
  };
}

export const addManualItem = async (...item: Parameters<typeof storeManualItem>): Promise<void> =>
  (await storeManualItem(...item))();
