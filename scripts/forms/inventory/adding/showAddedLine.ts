/*
 * Activates a line that was just added and opens the dialogs that apply to it, each after the
 * previous one has closed. Cartons may ask for their contents, other items for condition and
 * packing, and the editor comes last for both. The sequence stops once the visit has ended or the
 * line is gone.
 */
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { PageVisit } from '#core/view/pages/visit';
import { getSetting } from '#session/codes';
import { editItemAndOfferSync } from '../assets/products';
import { itemActions } from '../items/itemActions';
import { activateItem } from '../list/activeLine';
import { type InventoryItem, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventorySettings } from '../state/screen';

const isCarton = ({ rctype: type }: InventoryItem): boolean => type === 'Packing';

/**
 * For an actual item, "Yes", "Both" and "Actual" ask for the contents, while "Estimated" doesn't.
 */
const shouldAskContents = (item: InventoryItem): boolean =>
  ['Yes', 'Both', modeOf(item) === 'A' ? 'Actual' : 'Estimated'].includes(getSetting('InventoryShowContents').value);

async function selectContents(tableID: number): Promise<void> {
  const choice = await globalLookup.pickMany({ kind: 'Contents', title: 'Contents', line: 'ccode', result: 'ccode' });
  // Without a choice nothing is saved, so existing contents stay.
  if (choice?.values.length) await inventoryItems.save({ tableID, rcpackdesc: choice.values.join(', ') });
}

/** The conditions are checked one by one, because the user can turn off the next dialogs in the current one. */
const steps: [shouldOpen: (item: InventoryItem) => boolean, open: (id: number) => Promise<unknown>][] = [
  [(item) => isCarton(item) && shouldAskContents(item), selectContents],
  [(item) => !isCarton(item) && inventorySettings.shouldAskCondition(), (id) => itemActions.condition(id)],
  [(item) => !isCarton(item) && inventorySettings.shouldAskPacking(), (id) => itemActions.packing(id)],
  [inventorySettings.shouldOpenEditor, (id) => editItemAndOfferSync(id)],
];

export async function showItemAndAskForDetails(id: number | undefined, visit: PageVisit): Promise<void> {
  if (!id || visit.hasEnded) return;
  activateItem(id);
  for (const [shouldOpen, open] of steps) {
    // Looked up again for each step, because the dialog before may have changed or removed the
    // line.
    const item = inventoryItems.get(id);
    if (!item || visit.hasEnded) return;
    if (shouldOpen(item)) await open(id);
  }
}
