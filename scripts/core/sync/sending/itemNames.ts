import { database } from '#database/database';
import type { Change } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

const MAX_NAMES = 5;

/**
 * Returns a text such as "R10234, 12 Chair, Desk" for a message to the user. Returns an empty text if this would be too
 * long, if an item has no name, or if rows of other tables were changed.
 */
export async function describeItems({ db }: SyncRun, changes: readonly Change[]): Promise<string> {
  const itemIds = [...new Set(changes.map(({ rowId }) => Number(rowId)))];
  const areAllItems = changes.every(({ table }) => table === 'Remcost');
  if (itemIds.length > MAX_NAMES || !areAllItems) return '';
  const items = await database.qp<{ name: string }>({
    // Only items of the inventory have a number (`rcno`) before their description.
    query: `SELECT concat_ws(' ', iif(rcinvent = 'Y' AND CAST(rcno AS INTEGER), rcno, NULL), nullif(rcdesc, '')) AS name
      FROM Remcost WHERE tableID IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(itemIds)],
    db,
  });
  const names = items.flatMap(({ name }) => name || []);
  const haveAllNames = names.length === itemIds.length;
  return haveAllNames ? [changes[0]?.job, ...names].filter(Boolean).join(', ') : '';
}
