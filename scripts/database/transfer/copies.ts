import type { SqlRow, Statement } from '#device/sql/sql';
import { isValidKey } from '#values/varcheck';
import { type Db, runStatements } from '../files/files';
import { keyColumns } from '../map/syncTables';
import type { NewRowIds } from './rowIds';

/*
 * A backup may contain rows that are already on the device. For example, a user who signs in on an empty device first
 * receives the jobs of the day, and then restores a backup with the same jobs. The restored rows then replace the
 * existing ones.
 */

/**
 * The columns by which the tasks of a day and the company's logos are recognised. Every device creates these rows by
 * itself, so they have no key of the server.
 */
const identifyingColumns: Record<string, readonly string[]> = {
  Remcost: ['rctable', 'rcmenutype', 'rcdate', 'payid', 'rpidnumber', 'ddid'],
  File: ['fifilename'],
};

/** Returns a text that is the same for two copies of a row. Returns undefined for a new row, which has no copy. */
function identityOf(row: SqlRow, table: string): string | undefined {
  const serializeValues = (columns: readonly string[]) => JSON.stringify(columns.map((column) => row[column] ?? ''));
  const serverKeyColumns = keyColumns(table);
  const hasServerKey = serverKeyColumns.some((column) => column !== 'rcinvent' && isValidKey(row[column]));
  if (hasServerKey) return serializeValues(serverKeyColumns);
  const isTaskOrLogo = row.rctable === 'Daily Task' || /^logo/i.test(String(row.fifilename));
  return isTaskOrLogo ? serializeValues(identifyingColumns[table] ?? []) : undefined;
}

/**
 * Returns the row IDs of the rows on the device that a backup may replace, because they have no pending changes in the
 * change log (`Sync`). The key of each entry is the same as for the copy of the row in the backup.
 */
async function readReplaceableRows(db: Db, table: string): Promise<Map<string | undefined, number>> {
  const columns = new Set(['tableID', ...keyColumns(table), ...(identifyingColumns[table] ?? [])]);
  const sql = `SELECT ${[...columns].join(', ')} FROM ${table}
    WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`;
  const [result] = await runStatements(db, [{ sql, values: [table] }]);
  const rowIds = new Map(result?.rows.map((row) => [identityOf(row, table), Number(row.tableID)]));
  rowIds.delete(undefined);
  return rowIds;
}

/**
 * Finds rows of a backup that are already on this device, because the server has sent them as well. Returns the
 * statements that delete the existing copies, so that there are no duplicates. Rows with pending changes aren't
 * deleted. The restored rows get the row IDs of the deleted ones, which are recorded in `newIds`.
 */
export async function prepareReplacedRowDeletion(
  db: Db,
  restoredTables: ReadonlyMap<string, readonly SqlRow[]>,
  newIds: NewRowIds,
): Promise<Statement[]> {
  const deletions: Statement[] = [];
  for (const [table, rows] of restoredTables) {
    if (!keyColumns(table).length || !rows.length) continue;
    const replaceableIds = await readReplaceableRows(db, table);
    for (const row of rows) {
      const key = identityOf(row, table);
      const existingId = replaceableIds.get(key);
      if (!existingId || !row.tableID) continue;
      replaceableIds.delete(key); // each existing row can only be replaced once
      newIds.useExistingId(table, row.tableID, existingId);
      deletions.push({ sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [existingId] });
    }
  }
  return deletions;
}
