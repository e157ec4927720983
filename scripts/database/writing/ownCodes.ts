import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { codesDb, type Db, runStatements } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { reserveAccessStatement } from '../files/schema';
import { syncTables } from '../map/syncTables';

/*
 * All users of a device share the codes, including the settings. So if one user changes a setting, and the next one
 * signs in and receives other settings, the change is overwritten before it was sent.
 *
 * Therefore each user's own database has a copy of the codes with pending changes. When the user signs in again, the
 * changes are made again in the shared codes.
 */

const withListedIds = 'WHERE tableID IN (SELECT value FROM json_each(?))';

const prepareCodeInserts = (codes: readonly SqlRow[]): Statement[] =>
  prepareInsertsWithIds(
    'Code',
    codes,
    codes.map(({ tableID }) => Number(tableID)),
  );

/** Whether an entry of the change log is about a code that was added or changed. */
export const isCodeEdit = ({ stable: table, sstatus: status }: SqlRow): boolean => table === 'Code' && status !== 'D';

/** Prepares the copies for the user's database of the codes that were changed in these entries of the change log. */
export async function prepareCodeCopies(logEntries: readonly SqlRow[]): Promise<Statement[]> {
  const codeChanges = logEntries.filter(isCodeEdit);
  if (!codeChanges.length) return [];
  const values = [JSON.stringify(codeChanges.map(({ sid: rowId }) => Number(rowId)))];
  const [result] = await runStatements(codesDb, [{ sql: `SELECT * FROM Code ${withListedIds}`, values }]);
  return [{ sql: `DELETE FROM Code ${withListedIds}`, values }, ...prepareCodeInserts(result?.rows ?? [])];
}

/**
 * Returns the values of a code that the user has changed. If an entry names no columns, these are all columns except
 * for the office's own ones, such as the key.
 */
function getChangedValues(copy: SqlRow, codeChanges: readonly SqlRow[]): Map<string, SqlValue> {
  const columnLists = codeChanges
    .filter(({ sid: rowId }) => Number(rowId) === copy.tableID)
    .map(({ sdata: columns }) => String(columns));
  const changedColumns = new Set(columnLists.flatMap((columns) => columns.split(',')));
  const isWholeRow = columnLists.includes('');
  const batch = createRowBatch('Code', [copy]);
  const values = [...valuesByColumn(batch, batch.rows[0]!)];
  const isChanged = (column: string) =>
    isWholeRow ? !syncTables.Code!.ignore.includes(column) : changedColumns.has(column);
  return new Map(values.filter(([column]) => isChanged(column)));
}

/** Makes the user's pending changes again in the shared codes. To be called when the user's database is opened. */
export async function restoreEditedCodes(db: Db): Promise<void> {
  const [, logResult, copiesResult] = await runStatements(db, [
    { sql: "DELETE FROM Code WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Code')" },
    { sql: "SELECT sid, sdata FROM Sync WHERE stable = 'Code' AND sstatus != 'D'" },
    { sql: 'SELECT * FROM Code' },
  ]);
  const codeChanges = logResult?.rows ?? [];
  const copies = copiesResult?.rows ?? [];
  if (!copies.length) return;
  const values = [JSON.stringify(copies.map(({ tableID }) => tableID))];
  const [storedResult] = await runStatements(codesDb, [{ sql: `SELECT tableID FROM Code ${withListedIds}`, values }]);
  const storedIds = new Set(storedResult?.rows.map(({ tableID }) => tableID));
  const storedCopies = copies.filter(({ tableID }) => storedIds.has(tableID));
  const missingCopies = copies.filter(({ tableID }) => !storedIds.has(tableID));
  await runStatements(codesDb, [
    reserveAccessStatement,
    ...storedCopies.map((copy) => prepareUpdate('Code', getChangedValues(copy, codeChanges), Number(copy.tableID))),
    ...prepareCodeInserts(missingCopies),
  ]);
}
