/*
 * Holds the search text, the rows and the ticks that the commands for a job's objects share, and
 * reads those objects from the device. A new search takes over the typed text and drops the ticks,
 * while a refresh repeats the last search and keeps the ticks of rows that are still listed.
 */
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { omitBlank } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { createState, current } from '#session/current';
import { joinWarehouseObjects, OBJECT_TYPES, type ObjectLine } from '../records/objectRecords';
import { createDiaryEntryParameter } from '../records/objectRequests';

export const objectSearch = createState({ text: '' });
export const listedJobObjects = new DataSource<ObjectLine>({ sort: [{ by: 'inid', as: 'number' }] });
export const tickedJobObjectIds = new ReactiveSet<number>();

/**
 * Without a job there is nothing to look up, so the list is empty. Without a text, it finds the
 * objects of the whole job.
 */
export async function findJobObjects(barcodeStartsWith = ''): Promise<ObjectLine[]> {
  const jobNumber = current.removal.rnumber;
  if (!jobNumber) return [];
  return joinWarehouseObjects(
    await remcost.get({
      rp: jobNumber,
      type: OBJECT_TYPES,
      ...omitBlank({ barcodeStartsWith }),
      vSort: 'inid',
      ...createDiaryEntryParameter(),
    }),
  );
}

/** The search field may contain a newer text, for which the user hasn't searched yet. */
let searchedText = '';

export async function refreshJobObjects(): Promise<void> {
  await listedJobObjects.load(findJobObjects(searchedText));
  // Must follow the load, because it compares with the new rows. With 4 and 7 ticked and row 7
  // gone, just 4 stays ticked.
  tickedJobObjectIds.retainOnly(listedJobObjects.rows.map(({ tableID }) => tableID));
}

export function searchJobObjects(): Promise<void> {
  searchedText = objectSearch.text.toUpperCase();
  tickedJobObjectIds.clear();
  return refreshJobObjects();
}

/** Leaves out objects that no longer exist. */
export const readJobObjectsById = async (ids: readonly number[]): Promise<ObjectLine[]> =>
  joinWarehouseObjects((await remcost.getByTids(ids)).filter((line) => line !== undefined));
