import { type Db, database } from '#database/database';
import type { Run } from '../engine/run';
import type { ChangeRow } from './changes';

/*
 * Of figures that were only counted, the change log keeps what the office may have: it may have taken in a message
 * although its answer gets lost.
 */

interface Counted {
  id: number;
  column: string;
}

const readCounted = (db: Db, table: string): Promise<Counted[]> =>
  database.qp<Counted>({
    query: `SELECT DISTINCT CAST(sid AS INTEGER) AS id, figures.key AS column
      FROM Sync JOIN json_each(nullif(scounts, '')) AS figures ON figures.type = 'array' WHERE stable = ?`,
    values: [table],
    db,
  });

const isCounted = (column: string): string =>
  `stable = ? AND sid = ? AND json_type(nullif(scounts, ''), '$.${column}') = 'array'`;

/** To be called after the rows were read for a message: a tap since then counts on from what they say. */
export async function noteCounts({ db }: Run, table: string, rows: readonly { tableID: number }[]): Promise<void> {
  const sent = new Map(rows.map((row) => [row.tableID, row as Record<string, unknown>]));
  const counted = (await readCounted(db, table)).filter(({ id }) => sent.has(id));
  const statements = counted.map(({ id, column }) => ({
    sql: `UPDATE Sync SET scounts = json_insert(scounts, '$.${column}[#]', ?) WHERE ${isCounted(column)}`,
    values: [String(sent.get(id)![column]), table, String(id)],
  }));
  await database.delm({ statements, db });
}

/** What the office has refused it does not have. */
export async function forgetCounts({ db }: Run, rows: readonly ChangeRow[]): Promise<void> {
  for (const table of new Set(rows.map(({ stable }) => stable))) {
    const sent = new Set(rows.flatMap(({ stable, sid }) => (stable === table ? Number(sid) : [])));
    const counted = (await readCounted(db, table)).filter(({ id }) => sent.has(id));
    const statements = counted.map(({ id, column }) => ({
      sql: `UPDATE Sync SET scounts = json_remove(scounts, '$.${column}[#-1]')
        WHERE ${isCounted(column)} AND json_array_length(scounts, '$.${column}') > 1`,
      values: [table, String(id)],
    }));
    await database.delm({ statements, db });
  }
}
