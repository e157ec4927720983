import type { Remcost } from '#database/rows';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
import { latestLineId } from '#records/items/mergedLines';
import { remcost } from '#records/items/remcost';
import type { LineChange } from './line';

/** Reads lines with all their columns, in the order of the IDs. Skips lines that no longer exist. */
export const readWholeLines = async (ids: readonly number[]): Promise<Remcost[]> =>
  (await remcost.getByTids(ids.map(latestLineId))).filter((line) => line !== undefined);

/**
 * Returns the functions with which one piece of work reads and writes lines of the inventory. They add the ID of each
 * written line to `writtenIds`, so that the screen can show it afterwards.
 */
export function createWriter(writtenIds: Set<unknown>) {
  const addWrittenIds = (rows: readonly { tableID?: unknown }[]) =>
    rows.forEach(({ tableID }) => void writtenIds.add(tableID));
  return {
    read: readWholeLines,
    async save(changes: readonly LineChange[]): Promise<void> {
      if (!changes.length) return;
      addWrittenIds(changes);
      await remcost.save(changes);
    },
    /** Adds lines and saves the `changes` of the request, either all or none. Returns the IDs of the new lines. */
    async add(request: InventoryAddWrapper, preserved?: PreservedValues): Promise<number[]> {
      const newIds = await remcost.add(request, preserved);
      addWrittenIds([...(request.changes ?? []), ...newIds.map((tableID) => ({ tableID }))]);
      return newIds;
    },
    async del(tableID: number): Promise<void> {
      addWrittenIds([{ tableID }]);
      await remcost.del(tableID);
    },
  };
}

export type LineWriter = ReturnType<typeof createWriter>;
