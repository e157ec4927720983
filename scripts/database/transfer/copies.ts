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

/** Every device creates the tasks of a day and the company's logos by itself, so they have no key of the server. */
const identifyingColumns: Record<string, readonly string[]> = {
  Remcost: ['rctable', 'rcmenutype', 'rcdate', 'payid', 'rpidnumber', 'ddid'],
  File: ['fifilename'],
};

/** The identity is the same for two copies of a row. A new row has none, because there is no copy of it. */
function identityOf(row: SqlRow, table: string): string | undefined {
  const serializeValues = (columns: readonly string[]) => JSON.stringify(columns.map((column) => row[column] ?? ''));
  const serverKeyColumns = keyColumns(table);
  // `rcinvent` is a part of the key, but this device sets it.
  const hasServerKey = serverKeyColumns.some((column) => column !== 'rcinvent' && isValidKey(row[column]));
  if (hasServerKey) return serializeValues(serverKeyColumns);
  const isTaskOrLogo = row.rctable === 'Daily Task' || /^logo/i.test(String(row.fifilename));
  return isTaskOrLogo ? serializeValues(identifyingColumns[table] ?? []) : undefined;
}

/** Returns row IDs by identity. Rows with pending changes are left out, because a backup must not replace them. */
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
 * Prepares the deletion of the rows that a backup replaces. The restored rows get their row IDs, which are recorded in
 * `newIds`. So call this before the other rows get new IDs.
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
