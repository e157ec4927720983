import { database } from '#database/database';
import type { Change } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

/** A list with more names would be too long for a message. */
const MAX_NAMES = 5;

/**
 * Describes changes that the server has refused, for a message to the user: the number of the job, followed by the
 * changed items, such as "R10234, 12 Chair, Desk". Returns an empty text if there are more than `MAX_NAMES` items, if
 * an item has no name, or if anything else than items was changed.
 */
export async function describeItems({ db }: SyncRun, changes: readonly Change[]): Promise<string> {
  const itemIds = [...new Set(changes.map(({ rowId }) => Number(rowId)))];
  const areAllItems = changes.every(({ table }) => table === 'Remcost');
  if (itemIds.length > MAX_NAMES || !areAllItems) return '';
  const items = await database.qp<{ name: string }>({
    // The name is the number (`rcno`) and the description. Only items of the inventory have a number.
    query: `SELECT concat_ws(' ', iif(rcinvent = 'Y' AND CAST(rcno AS INTEGER), rcno, NULL), nullif(rcdesc, '')) AS name
      FROM Remcost WHERE tableID IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(itemIds)],
    db,
  });
  const names = items.flatMap(({ name }) => name || []);
  const haveAllNames = names.length === itemIds.length;
  return haveAllNames ? [changes[0]?.job, ...names].filter(Boolean).join(', ') : '';
}
