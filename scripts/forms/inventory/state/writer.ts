import type { JobLine } from '#database/rows';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
import { latestLineId } from '#records/items/mergedLines';
import { remcost } from '#records/items/remcost';
import type { ItemChange } from './line';

/**
 * Reads inventory items with all their columns, in the order of the row IDs. Skips items that no longer exist. An item
 * may have got another row ID since, because the app has merged two rows for the same item.
 */
export async function readWholeItems(ids: readonly number[]): Promise<JobLine[]> {
  const items = await remcost.getByTids(ids.map(latestLineId));
  return items.filter((item) => item !== undefined);
}

/**
 * Returns the functions that read and write inventory items in the database. They add the row IDs of all written items
 * to `writtenIds`, so that the screen can be updated afterwards.
 */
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
    /**
     * Adds items and saves the `changes` of the request, either all or none. Returns the row IDs of the new items. The
     * new items take over `previousValues`, such as the lot of labels.
     */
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
