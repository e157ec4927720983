import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Visit } from '#core/view/pages/visit';
import { getSetting } from '#session/codes';
import { editLine } from '../assets/products';
import { itemActions } from '../items/itemActions';
import { activateLine } from '../list/activeLine';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventorySettings } from '../state/screen';

const asksContents = (line: Line): boolean =>
  ['Yes', 'Both', modeOf(line) === 'A' ? 'Actual' : 'Estimated'].includes(getSetting('InventoryShowContents').value);

async function selectContents(tableID: number): Promise<void> {
  const chosen = await globalLookup.pickMany({ kind: 'Contents', title: 'Contents', line: 'ccode', result: 'ccode' });
  if (chosen?.values.length) await lines.save({ tableID, rcpackdesc: chosen.values.join(', ') });
}

/** Each is asked when its turn comes: its switch may have been thrown in the window before. */
const steps: [isDue: (line: Line) => boolean, run: (id: number) => Promise<unknown>][] = [
  [(line) => line.rctype === 'Packing' && asksContents(line), selectContents],
  [(line) => line.rctype !== 'Packing' && inventorySettings.shouldAskCondition(), (id) => itemActions.condition(id)],
  [(line) => line.rctype !== 'Packing' && inventorySettings.shouldAskPacking(), (id) => itemActions.packing(id)],
  [inventorySettings.shouldOpenEditor, (id) => editLine(id)],
];

/** Shows a new line, and asks what the office wants to know of each. */
export async function showAddedLine(id: number | undefined, visit: Visit): Promise<void> {
  if (!id || visit.hasEnded) return;
  activateLine(id);
  for (const [isDue, run] of steps) {
    const line = lines.get(id);
    if (!line || visit.hasEnded) return;
    if (isDue(line)) await run(id);
  }
}
