import { currentVisit } from '#core/view/pages/visit';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { editLine } from '../assets/products';
import { noteLine, startTap } from '../catalogue/tapped';
import { refreshJob } from '../job/refresh';
import { focusOn } from '../list/focus';
import { lines } from '../state/lines';
import { screen, uses } from '../state/screen';
import { addIn, requestHere } from './addLines';

const newProduct: InventoryAddWrapper = { newProduct: 'Y', estAct: 'E', barcode: '', forceType: 'Object' };

/** Stores a line that no catalogue has: typed, or with what a scan says of it. Answers what shows it to the user. */
export async function storeManualItem(cdesc: string, scanned?: InventoryAddWrapper): Promise<() => Promise<void>> {
  const [{ isAssets }, visit] = [screen, currentVisit()];
  const request = { ...requestHere(), ...(scanned ?? (isAssets && cdesc !== 'New Item' && newProduct)) };
  const item = { ctype: isAssets ? 'Object' : 'Furniture', cdesc };
  startTap();
  const [id] = await visit.keep(lines.write((writer) => addIn(writer, [item], request)));
  if (id) noteLine(id);
  return async () => {
    if (!id || visit.isOver) return;
    focusOn(id);
    if (uses.editorAfterAdd() || cdesc === 'New Product') await editLine(id, { isNew: true });
    else if (isAssets) await refreshJob();
  };
}

export const addManualItem = async (...item: Parameters<typeof storeManualItem>): Promise<void> =>
  (await storeManualItem(...item))();
