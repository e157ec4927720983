import { database } from '#database/database';
import type { Change } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

/** More are not read one by one. */
const MOST_NAMES = 5;

/**
 * The changed items of a job as the user knows them, after its number: pieces, hours and materials are too different for
 * one word. "" for all else, and when they are too many.
 */
export async function describeItems({ db }: SyncRun, rows: readonly Change[]): Promise<string> {
  const ids = [...new Set(rows.map(({ rowId }) => Number(rowId)))];
  if (ids.length > MOST_NAMES || rows.some(({ table }) => table !== 'Remcost')) return '';
  const lines = await database.qp<{ name: string }>({
    query: `SELECT concat_ws(' ', iif(rcinvent = 'Y' AND CAST(rcno AS INTEGER), rcno, NULL), nullif(rcdesc, '')) AS name
      FROM Remcost WHERE tableID IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(ids)],
    db,
  });
  const names = lines.flatMap(({ name }) => name || []);
  return names.length < ids.length ? '' : [rows[0]?.job, ...names].filter(Boolean).join(', ');
}
