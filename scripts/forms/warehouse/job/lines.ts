import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { omitBlank } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { createState, current } from '#session/current';
import { joinObjectCodes, OBJECT_TYPES, type ObjectLine } from '../records/objectRecords';
import { currentEntryParam } from '../records/objectRequests';

export const lineFilter = createState({ text: '' });
export const objectLines = new DataSource<ObjectLine>({ sort: [{ by: 'inid', as: 'number' }] });
export const tickedLineIds = new ReactiveSet<number>();

/** Without a job there are none: an empty number would ask for those of every job. */
export async function readJobObjectLines(barcodeStartsWith = ''): Promise<ObjectLine[]> {
  const rp = current.removal.rnumber;
  if (!rp) return [];
  return joinObjectCodes(
    await remcost.get({
      rp,
      type: OBJECT_TYPES,
      ...omitBlank({ barcodeStartsWith }),
      vSort: 'inid',
      ...currentEntryParam(),
    }),
  );
}

/** What is typed and not yet searched for must not narrow the list when a sync reloads it. */
let searched = '';

/** Shows the lines as they are stored now; those that are still there keep their ticks. */
export async function refreshLines(): Promise<void> {
  await objectLines.load(readJobObjectLines(searched));
  tickedLineIds.retainOnly(objectLines.rows.map(({ tableID }) => tableID));
}

export function searchLines(): Promise<void> {
  searched = lineFilter.text.toUpperCase();
  tickedLineIds.clear();
  return refreshLines();
}

/** Fresh from the database, in the order of the ids. */
export const readObjectLines = async (ids: readonly number[]): Promise<ObjectLine[]> =>
  joinObjectCodes((await remcost.getByTids(ids)).filter((line) => line !== undefined));
