import { signal } from '@preact/signals-core';
import { asNew } from '#core/toolkit/editor/deletedMeanwhile';
import type { Remcost } from '#database/rows';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
import { presentLine } from '#records/items/presentLine';
import { remcost } from '#records/items/remcost';
import { followLine } from '#records/items/takeOver';
import type { LineChange } from './line';

/** What a piece of work has done to the lines: by it, the work can be taken back. */
export interface Deed {
  added: number[];
  changed: { before: Remcost; change: LineChange }[];
  removed: Remcost[];
  /** What goes back with the lines. */
  whenUndone: (() => void)[];
}

/** What the user has done in this visit, the newest last. */
export const deeds = signal<readonly Deed[]>([]);

export const idsOf = ({ added, changed, removed }: Deed): number[] => [
  ...new Set([...added, ...changed.map(({ before }) => before.tableID), ...removed.map(({ tableID }) => tableID)]),
];

/** Whole rows, in the order of the ids; a line that is gone is left out. */
export const readWhole = async (ids: readonly number[]): Promise<Remcost[]> =>
  (await remcost.getByTids(ids.map(presentLine))).filter((line) => line !== undefined);

/** The database, for as long as a piece of work has its turn. Notes what is done there. */
export function writerOf(deed: Deed) {
  const known = new Map<number, Remcost>();
  const read = async (ids: readonly number[]): Promise<Remcost[]> => {
    const found = await readWhole(ids);
    for (const line of found) known.set(line.tableID, line);
    return found;
  };
  const withBefore = async (changes: readonly LineChange[]): Promise<Deed['changed']> => {
    const unread = changes.flatMap(({ tableID }) => (known.has(tableID) ? [] : tableID));
    if (unread.length) await read(unread);
    return changes.flatMap((change) => {
      const before = known.get(change.tableID);
      return before ? { before, change } : [];
    });
  };
  return {
    read,
    async save(changes: readonly LineChange[]): Promise<void> {
      if (!changes.length) return;
      const changed = await withBefore(changes);
      await remcost.save(changes);
      deed.changed.push(...changed);
    },
    /** Changes that the request names are stored with the new lines, or nothing is. */
    async add(request: InventoryAddWrapper, preserved?: PreservedValues): Promise<number[]> {
      const changed = await withBefore((request.changes ?? []) as LineChange[]);
      const ids = await remcost.add(request, preserved);
      deed.changed.push(...changed);
      deed.added.push(...ids);
      return ids;
    },
    async del(id: number): Promise<void> {
      const removed = await readWhole([id]);
      await remcost.del(id);
      deed.removed.push(...removed);
    },
    /** Puts back a line that was deleted, with the photos that it still has. */
    async restore(line: Remcost): Promise<void> {
      const [tableID = 0] = await remcost.save(asNew('Remcost', { ...line }));
      deed.added.push(tableID);
      await followLine({ ...line, tableID, riid: '' }, line);
    },
    whenUndone: (run: () => void): unknown => deed.whenUndone.push(run),
  };
}

export type Writer = ReturnType<typeof writerOf>;
