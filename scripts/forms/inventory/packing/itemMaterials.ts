import { autoShow } from '#core/condition/autoShow';
import { titled } from '#core/condition/draft';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/layers/message';
import { type Packed, recounted } from '#records/items/packing/packList';
import { repackEdited } from '#records/items/packing/repack';
import { packingListTemplate } from '#templates/inventory/packingListTemplate';
import { changeLines, differences } from '../items/changeLines';
import { lines } from '../state/lines';
import { PackCounters } from './packCounters';

const ONE_ONLY =
  'Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.';

/** How a lookup of the packing codes shows these counters. */
export function countedBy(counters: PackCounters) {
  const count = (code: string) => counters.incPacking(code) || message.alert(ONE_ONLY, { title: 'One Pack type Only' });
  return { template: packingListTemplate(counters, count), boxes: 'large', saveButton: true } as const;
}

/** Writes what was counted since `before`, and leaves each line its other materials. Cartons give it its volume. */
export const savePacking = (ids: readonly number[], before: Packed, after: Packed): Promise<void> =>
  changeLines(ids, (stored) => {
    const packing = recounted(stored, before, after, ids.length > 1);
    return Object.keys(differences(packing, stored)).length ? repackEdited(packing, stored) : {};
  });

export async function editPacking(id: number): Promise<void> {
  const line = await lines.read(id);
  if (!line) return;
  const counters = new PackCounters();
  counters.load(line, line.rccubetot);
  const isSaved = await globalLookup.pickMany({
    ...countedBy(counters),
    kind: 'Packing',
    title: titled('Item Materials', line),
    sort: 'csort',
    commands: [autoShow('ShowPackingAddingInventory').command],
  });
  if (isSaved) await savePacking([id], line, counters.packing);
}
