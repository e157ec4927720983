import { database } from '#database/database';
import type { Change } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

/** A list with more names would be too long for a message. */
const MAX_NAMES = 5;

/**
 * Returns the items to which these changes belong, after the number of their job: "R10234, 12 Chair, Desk". The user
 * reads this if the office has refused the changes. Returns an empty text for changes of other tables, for more than 5
 * items, and if an item has no name.
 */
export async function describeItems({ db }: SyncRun, changes: readonly Change[]): Promise<string> {
  const rowIds = [...new Set(changes.map(({ rowId }) => Number(rowId)))];
  if (rowIds.length > MAX_NAMES || changes.some(({ table }) => table !== 'Remcost')) return '';
  const items = await database.qp<{ name: string }>({
    query: `SELECT concat_ws(' ', iif(rcinvent = 'Y' AND CAST(rcno AS INTEGER), rcno, NULL), nullif(rcdesc, '')) AS name
      FROM Remcost WHERE tableID IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(rowIds)],
    db,
  });
  const names = items.flatMap(({ name }) => name || []);
  return names.length < rowIds.length ? '' : [changes[0]?.job, ...names].filter(Boolean).join(', ');
}
