import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { keyColumn } from './keys';

/*
 * A full download takes the place of all that the office has said before: what it leaves out, a row or a column, is
 * gone there and goes here too, unless it waits to be sent. What was made here and has no key yet does so, perhaps in
 * the log of another user.
 */

/** Empties the table before these rows are stored. Those that come again keep their row ids: logs name them by it. */
async function makeRoom({ db }: SyncRun, table: string, rows: readonly ReceivedRow[]): Promise<Statement[]> {
  // The changes that wait lie in another file than the codes.
  const log = await database.qp<{ sid: string }>({
    query: 'SELECT sid FROM Sync WHERE stable = ?',
    values: [table],
    db,
  });
  const waiting = new Set(log.map(({ sid }) => Number(sid)));
  const again = JSON.stringify(rows.map(({ tableID }) => Number(tableID)).filter((id) => id && !waiting.has(id)));
  const listed = '(SELECT value FROM json_each(?))';
  return [
    {
      sql: `DELETE FROM ${table} WHERE (${keyColumn(table)} != '' OR tableID IN ${listed}) AND tableID NOT IN ${listed}`,
      values: [again, JSON.stringify([...waiting])],
    },
    { sql: `INSERT INTO ${table} (tableID) SELECT DISTINCT value FROM json_each(?)`, values: [again] },
  ];
}

export const prepareMessageReplacement = async (run: SyncRun, { rowsToStore }: IncomingRows): Promise<Statement[]> =>
  run.kind === 'ChatSync_ALL' ? makeRoom(run, 'Chat', rowsToStore.Chat ?? []) : [];

export async function prepareCodeReplacement(
  run: SyncRun,
  { rowsToStore: { Code, Language } }: IncomingRows,
): Promise<Statement[]> {
  if (run.kind !== 'CodeSync_ALL' || !Code) return [];
  return [...(await makeRoom(run, 'Code', Code)), ...(Language ? await makeRoom(run, 'Language', Language) : [])];
}
