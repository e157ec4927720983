import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { omitBlank } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { createState, current } from '#session/current';
import { joinWarehouseObjects, OBJECT_TYPES, type ObjectLine } from '../records/objectRecords';
import { createDiaryEntryParameter } from '../records/objectRequests';

/** The text in the search field of the page "Objects". */
export const objectSearch = createState({ text: '' });
export const listedJobObjects = new DataSource<ObjectLine>({ sort: [{ by: 'inid', as: 'number' }] });
export const tickedJobObjectIds = new ReactiveSet<number>();

/**
 * Returns the works of art and containers that belong to the current job and appointment. If `barcodeStartsWith` is
 * given, returns only those whose barcode starts with this text.
 */
export async function findJobObjects(barcodeStartsWith = ''): Promise<ObjectLine[]> {
  const jobNumber = current.removal.rnumber;
  if (!jobNumber) return [];
  return joinWarehouseObjects(
    await remcost.get({
      rp: jobNumber,
      type: OBJECT_TYPES,
      ...omitBlank({ barcodeStartsWith }),
      vSort: 'inid', // in the order of their codes
      ...createDiaryEntryParameter(),
    }),
  );
}

/**
 * The text of the last search. The search field may contain a newer text, which isn't used before the user searches for
 * it.
 */
let searchedText = '';

/** Loads the listed objects again, for example after a sync. Objects that still exist stay ticked. */
export async function refreshJobObjects(): Promise<void> {
  await listedJobObjects.load(findJobObjects(searchedText));
  tickedJobObjectIds.retainOnly(listedJobObjects.rows.map(({ tableID }) => tableID));
}

export function searchJobObjects(): Promise<void> {
  searchedText = objectSearch.text.toUpperCase();
  tickedJobObjectIds.clear();
  return refreshJobObjects();
}

/** Returns objects of the job by their row IDs, in the same order. Objects that no longer exist are left out. */
export const readJobObjectsById = async (ids: readonly number[]): Promise<ObjectLine[]> =>
  joinWarehouseObjects((await remcost.getByTids(ids)).filter((line) => line !== undefined));
