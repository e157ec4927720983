import type { Remcost } from '#database/rows';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
import { latestLineId } from '#records/items/mergedLines';
import { remcost } from '#records/items/remcost';
import type { LineChange } from './line';

/** Whole rows, in the order of the ids; a line that is gone is left out. */
export const readWholeLines = async (ids: readonly number[]): Promise<Remcost[]> =>
  (await remcost.getByTids(ids.map(latestLineId))).filter((line) => line !== undefined);

/** The database, for as long as a piece of work has its turn. Each row that is written there is `touched`. */
export function createWriter(touched: Set<unknown>) {
  const note = (rows: readonly { tableID?: unknown }[]) => rows.forEach(({ tableID }) => void touched.add(tableID));
  return {
    read: readWholeLines,
    async save(changes: readonly LineChange[]): Promise<void> {
      if (!changes.length) return;
      note(changes);
      await remcost.save(changes);
    },
    /** Changes that the request names are stored with the new lines, or nothing is. */
    async add(request: InventoryAddWrapper, preserved?: PreservedValues): Promise<number[]> {
      const ids = await remcost.add(request, preserved);
      note([...(request.changes ?? []), ...ids.map((tableID) => ({ tableID }))]);
      return ids;
    },
    async del(tableID: number): Promise<void> {
      note([{ tableID }]);
      await remcost.del(tableID);
    },
  };
}

export type LineWriter = ReturnType<typeof createWriter>;
