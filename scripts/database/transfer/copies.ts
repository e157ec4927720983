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
 * itself, so they have no key of the office.
 */
const identifyingColumns: Record<string, readonly string[]> = {
  Remcost: ['rctable', 'rcmenutype', 'rcdate', 'payid', 'rpidnumber', 'ddid'],
  File: ['fifilename'],
};

/** Returns a text that is the same for two copies of a row. Returns undefined for a new row, which has no copy. */
function copyKeyOf(row: SqlRow, table: string): string | undefined {
  const serializeValues = (columns: readonly string[]) => JSON.stringify(columns.map((column) => row[column] ?? ''));
  const officeKeyColumns = keyColumns(table);
  const hasOfficeKey = officeKeyColumns.some((column) => column !== 'rcinvent' && isValidKey(row[column]));
  if (hasOfficeKey) return serializeValues(officeKeyColumns);
  const isTaskOrLogo = row.rctable === 'Daily Task' || /^logo/i.test(String(row.fifilename));
  return isTaskOrLogo ? serializeValues(identifyingColumns[table] ?? []) : undefined;
}

/** Returns the row IDs of the rows on the device that may be replaced, because they have no pending changes. */
async function readReplaceableRows(db: Db, table: string): Promise<Map<string | undefined, number>> {
  const columns = new Set(['tableID', ...keyColumns(table), ...(identifyingColumns[table] ?? [])]);
  const sql = `SELECT ${[...columns].join(', ')} FROM ${table}
    WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`;
  const [result] = await runStatements(db, [{ sql, values: [table] }]);
  const rowIds = new Map(result?.rows.map((row) => [copyKeyOf(row, table), Number(row.tableID)]));
  rowIds.delete(undefined);
  return rowIds;
}

/**
 * Returns the statements that delete the rows which the restored ones replace. The restored rows get the row IDs of the
 * deleted ones. This is recorded in `newIds`.
 */
export async function prepareReplacedRowDeletion(
  db: Db,
  restoredTables: ReadonlyMap<string, readonly SqlRow[]>,
  newIds: NewRowIds,
): Promise<Statement[]> {
  const deletions: Statement[] = [];
  for (const [table, rows] of restoredTables) {
    if (!keyColumns(table).length || !rows.length) continue;
    const replaceableRows = await readReplaceableRows(db, table);
    for (const row of rows) {
      const key = copyKeyOf(row, table);
      const existingId = replaceableRows.get(key);
      if (!existingId || !row.tableID) continue;
      replaceableRows.delete(key);
      newIds.useExistingId(table, row.tableID, existingId);
      deletions.push({ sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [existingId] });
    }
  }
  return deletions;
}
