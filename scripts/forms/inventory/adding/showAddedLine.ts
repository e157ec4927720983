import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { PageVisit } from '#core/view/pages/visit';
import { getSetting } from '#session/codes';
import { editLine } from '../assets/products';
import { itemActions } from '../items/itemActions';
import { activateLine } from '../list/activeLine';
import { type InventoryLine, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventorySettings } from '../state/screen';

const shouldAskContents = (line: InventoryLine): boolean =>
  ['Yes', 'Both', modeOf(line) === 'A' ? 'Actual' : 'Estimated'].includes(getSetting('InventoryShowContents').value);

async function selectContents(tableID: number): Promise<void> {
  const choice = await globalLookup.pickMany({ kind: 'Contents', title: 'Contents', line: 'ccode', result: 'ccode' });
  if (choice?.values.length) await inventoryLines.save({ tableID, rcpackdesc: choice.values.join(', ') });
}

/**
 * The windows that open one after another for a new line, each with its condition. A condition is checked only when its
 * turn comes, because the user can switch the next windows off in the one before.
 */
const steps: [shouldOpen: (line: InventoryLine) => boolean, open: (id: number) => Promise<unknown>][] = [
  [(line) => line.rctype === 'Packing' && shouldAskContents(line), selectContents],
  [(line) => line.rctype !== 'Packing' && inventorySettings.shouldAskCondition(), (id) => itemActions.condition(id)],
  [(line) => line.rctype !== 'Packing' && inventorySettings.shouldAskPacking(), (id) => itemActions.packing(id)],
  [inventorySettings.shouldOpenEditor, (id) => editLine(id)],
];

/** Shows a new line in the list. Then opens the windows in which the office wants details of each new item. */
export async function showAddedLine(id: number | undefined, visit: PageVisit): Promise<void> {
  if (!id || visit.hasEnded) return;
  activateLine(id);
  for (const [shouldOpen, open] of steps) {
    const line = inventoryLines.get(id);
    if (!line || visit.hasEnded) return;
    if (shouldOpen(line)) await open(id);
  }
}
