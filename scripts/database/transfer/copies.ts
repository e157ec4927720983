import type { SqlRow, Statement } from '#device/sql/sql';
import { isKey } from '#values/varcheck';
import { type Db, run } from '../files/files';
import { keyColumns } from '../map/syncTables';
import type { RowIds } from './rowIds';

/** Nothing for a row that the office has not numbered yet. */
function keyOf(row: SqlRow, columns: readonly string[]): string | undefined {
  const isNumbered = columns.some((column) => column !== 'rcinvent' && isKey(row[column]));
  return isNumbered ? JSON.stringify(columns.map((column) => row[column] ?? '')) : undefined;
}

/** Row ids by key, of the rows with no unsent change. */
async function officeCopies(
  db: Db,
  table: string,
  columns: readonly string[],
): Promise<Map<string | undefined, number>> {
  const sql = `SELECT tableID, ${columns.join(', ')} FROM ${table}
    WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`;
  const [found] = await run(db, [{ sql, values: [table] }]);
  const copies = new Map(found?.rows.map((row) => [keyOf(row, columns), Number(row.tableID)]));
  copies.delete(undefined);
  return copies;
}

/**
 * Who signs in on an empty device receives the day's jobs before he can restore them. A restored row takes the place
 * and the row id of the office's copy; answers the deletes that make room.
 */
export async function takePlaces(
  db: Db,
  tables: ReadonlyMap<string, readonly SqlRow[]>,
  ids: RowIds,
): Promise<Statement[]> {
  const deletes: Statement[] = [];
  for (const [table, rows] of tables) {
    const columns = keyColumns(table);
    if (!columns.length || !rows.length) continue;
    const copies = await officeCopies(db, table, columns);
    for (const row of rows) {
      const key = keyOf(row, columns);
      const id = copies.get(key);
      if (!id || !row.tableID) continue;
      copies.delete(key);
      ids.settle(table, row.tableID, id);
      deletes.push({ sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [id] });
    }
  }
  return deletes;
}
