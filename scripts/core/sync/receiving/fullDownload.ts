import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';
import { isBlank, keyColumn } from './keys';
import type { ReceivedRow } from './reply';

/*
 * A full download takes the place of all that the office has said before: what it leaves out, a row or a column, is
 * gone there and goes here too, unless it waits to be sent. What was made here and has no key yet does so, perhaps in
 * the log of another user.
 */

/** Empties the table before these rows are stored. Those that come again keep their row ids: logs name them by it. */
async function makeRoom({ db }: Run, table: string, rows: readonly ReceivedRow[]): Promise<Statement[]> {
  // The changes that wait lie in another file than the codes.
  const log = await database.qp<{ sid: string }>({
    query: 'SELECT sid FROM Sync WHERE stable = ?',
    values: [table],
    db,
  });
  const waiting = new Set(log.map(({ sid }) => Number(sid)));
  const again = JSON.stringify(rows.map(({ tableID }) => Number(tableID)).filter((id) => id && !waiting.has(id)));
  const isOffices = `${keyColumn(table)} != '' OR ${syncTables[table]!.token} != ''`;
  const listed = '(SELECT value FROM json_each(?))';
  return [
    {
      sql: `DELETE FROM ${table} WHERE (${isOffices} OR tableID IN ${listed}) AND tableID NOT IN ${listed}`,
      values: [again, JSON.stringify([...waiting])],
    },
    { sql: `INSERT INTO ${table} (tableID) SELECT DISTINCT value FROM json_each(?)`, values: [again] },
  ];
}

export const roomForMessages = async (run: Run, { set }: Incoming): Promise<Statement[]> =>
  run.kind === 'ChatSync_ALL' ? makeRoom(run, 'Chat', set.Chat ?? []) : [];

/** A stored code without the office's key is replaced by the one of its kind and name. */
async function matchKeyless({ db }: Run, rows: readonly ReceivedRow[]): Promise<void> {
  const stored = await database.q({
    table: 'Code',
    fields: ['tableID', 'ctype', 'ccode'],
    conditions: [{ name: 'rowid', op: 'eq', val: '' }],
    db,
  });
  const nameOf = ({ ctype, ccode }: { ctype?: unknown; ccode?: unknown }) => `${ctype}\n${ccode}`;
  const ids = new Map(stored.filter(({ ccode }) => !isBlank(ccode)).map((code) => [nameOf(code), code.tableID]));
  for (const row of rows.filter(({ tableID }) => !tableID)) {
    row.tableID = ids.get(nameOf(row)) ?? null;
    ids.delete(nameOf(row));
  }
}

export async function roomForCodes(run: Run, { set: { Code, Language } }: Incoming): Promise<Statement[]> {
  if (run.kind !== 'CodeSync_ALL' || !Code) return [];
  await matchKeyless(run, Code);
  return [...(await makeRoom(run, 'Code', Code)), ...(Language ? await makeRoom(run, 'Language', Language) : [])];
}
