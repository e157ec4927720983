import type { SqlRow, Statement } from '#device/sql/sql';
import { isValidKey } from '#values/varcheck';
import { type Db, runStatements } from '../files/files';
import { keyColumns } from '../map/syncTables';
import type { NewRowIds } from './rowIds';

/** What every device has without a number of the office's, by its words: the tasks of a day, and the company's logos. */
const ownColumns: Record<string, readonly string[]> = {
  Remcost: ['rctable', 'rcmenutype', 'rcdate', 'payid', 'rpidnumber', 'ddid'],
  File: ['fifilename'],
};

/** Nothing for any other row that the office has not numbered yet. */
function keyOf(row: SqlRow, table: string): string | undefined {
  const said = (columns: readonly string[]) => JSON.stringify(columns.map((column) => row[column] ?? ''));
  const columns = keyColumns(table);
  if (columns.some((column) => column !== 'rcinvent' && isValidKey(row[column]))) return said(columns);
  const isOwn = row.rctable === 'Daily Task' || /^logo/i.test(String(row.fifilename));
  return isOwn ? said(ownColumns[table] ?? []) : undefined;
}

/** Row ids by key, of the rows with no unsent change. */
async function copiesHere(db: Db, table: string): Promise<Map<string | undefined, number>> {
  const columns = new Set(['tableID', ...keyColumns(table), ...(ownColumns[table] ?? [])]);
  const sql = `SELECT ${[...columns].join(', ')} FROM ${table}
    WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`;
  const [found] = await runStatements(db, [{ sql, values: [table] }]);
  const copies = new Map(found?.rows.map((row) => [keyOf(row, table), Number(row.tableID)]));
  copies.delete(undefined);
  return copies;
}

/**
 * Who signs in on an empty device receives the day's jobs before he can restore them. A restored row takes the place
 * and the row id of the copy that is here; answers the deletes that make room.
 */
export async function prepareCopyDeletion(
  db: Db,
  tables: ReadonlyMap<string, readonly SqlRow[]>,
  ids: NewRowIds,
): Promise<Statement[]> {
  const deletes: Statement[] = [];
  for (const [table, rows] of tables) {
    if (!keyColumns(table).length || !rows.length) continue;
    const copies = await copiesHere(db, table);
    for (const row of rows) {
      const key = keyOf(row, table);
      const id = copies.get(key);
      if (!id || !row.tableID) continue;
      copies.delete(key);
      ids.useExistingId(table, row.tableID, id);
      deletes.push({ sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [id] });
    }
  }
  return deletes;
}
