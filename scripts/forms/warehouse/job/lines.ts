import { DataSource } from '#core/view/lists/dataSource';
import { Marks } from '#core/view/lists/marks';
import { whereKnown } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { current, drawable } from '#session/current';
import { KINDS, type ObjectLine, withObjectCodes } from '../records/objectRecords';
import { currentDiary } from '../records/objectRequests';

export const filter = drawable({ text: '' });
export const lines = new DataSource<ObjectLine>({ sort: [{ by: 'inid', as: 'number' }] });
export const ticks = new Marks<number>();

/** Without a job there are none: an empty number would ask for those of every job. */
export async function jobLines(barcodeStartsWith = ''): Promise<ObjectLine[]> {
  const rp = current.removal.rnumber;
  if (!rp) return [];
  return withObjectCodes(
    await remcost.get({ rp, type: KINDS, ...whereKnown({ barcodeStartsWith }), vSort: 'inid', ...currentDiary() }),
  );
}

/** What is typed and not yet searched for must not narrow the list when a sync reloads it. */
let searched = '';

/** Shows the lines as they are stored now; those that are still there keep their ticks. */
export async function refresh(): Promise<void> {
  await lines.load(jobLines(searched));
  ticks.keep(lines.rows.map(({ tableID }) => tableID));
}

export function get(): Promise<void> {
  searched = filter.text.toUpperCase();
  ticks.clear();
  return refresh();
}

/** Fresh from the database, in the order of the ids. */
export const readLines = async (ids: readonly number[]): Promise<ObjectLine[]> =>
  withObjectCodes((await remcost.getByTids(ids)).filter((line) => line !== undefined));
