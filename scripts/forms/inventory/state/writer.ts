import type { JobLine } from '#database/rows';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
import { latestLineId } from '#records/items/mergedLines';
import { remcost } from '#records/items/remcost';
import type { ItemChange } from './line';

/** Skips items that no longer exist. If an item was merged into another one meanwhile, returns the other one. */
export async function readWholeItems(ids: readonly number[]): Promise<JobLine[]> {
  const items = await remcost.getByTids(ids.map(latestLineId));
  return items.filter((item) => item !== undefined);
}

/** The row IDs of all written items are added to `writtenIds`, so that the screen can be updated afterwards. */
export function createWriter(writtenIds: Set<unknown>) {
  const addWrittenIds = (rows: readonly { tableID?: unknown }[]) =>
    rows.forEach(({ tableID }) => void writtenIds.add(tableID));
  return {
    read: readWholeItems,
    async save(changes: readonly ItemChange[]): Promise<void> {
      if (!changes.length) return;
      addWrittenIds(changes);
      await remcost.save(changes);
    },
    async add(request: InventoryAddWrapper, previousValues?: PreservedValues): Promise<number[]> {
      const newIds = await remcost.add(request, previousValues);
      addWrittenIds([...(request.changes ?? []), ...newIds.map((tableID) => ({ tableID }))]);
      return newIds;
    },
    async deleteItem(tableID: number): Promise<void> {
      addWrittenIds([{ tableID }]);
      await remcost.del(tableID);
    },
  };
}

export type ItemWriter = ReturnType<typeof createWriter>;
