import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { type Db, runStatements, sharedDb } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { reserveAccessStatement } from '../files/schema';
import { syncTables } from '../map/syncTables';

/*
 * All users of a device share the reference data (table `Code`), including the settings. So if one user changes a
 * setting, and the next one signs in and downloads other settings, the change is overwritten before it was sent.
 *
 * Therefore each user's own database has a copy of the reference data that the user has changed. When the user signs in
 * again, the changes are repeated in the shared data.
 */

const withListedIds = 'WHERE tableID IN (SELECT value FROM json_each(?))';

const prepareReferenceDataInserts = (codes: readonly SqlRow[]): Statement[] =>
  prepareInsertsWithIds(
    'Code',
    codes,
    codes.map(({ tableID }) => Number(tableID)),
  );

export const isReferenceDataEdit = ({ stable: table, sstatus: status }: SqlRow): boolean =>
  table === 'Code' && status !== 'D';

export async function prepareReferenceDataCopies(logEntries: readonly SqlRow[]): Promise<Statement[]> {
  const codeChanges = logEntries.filter(isReferenceDataEdit);
  if (!codeChanges.length) return [];
  const values = [JSON.stringify(codeChanges.map(({ sid: rowId }) => Number(rowId)))];
  const [result] = await runStatements(sharedDb, [{ sql: `SELECT * FROM Code ${withListedIds}`, values }]);
  return [{ sql: `DELETE FROM Code ${withListedIds}`, values }, ...prepareReferenceDataInserts(result?.rows ?? [])];
}

/**
 * An entry of the change log without a list of columns means that all columns were changed, except for those that the
 * server decides, such as the key.
 */
function getChangedValues(copy: SqlRow, codeChanges: readonly SqlRow[]): Map<string, SqlValue> {
  const columnLists = codeChanges
    .filter(({ sid: rowId }) => Number(rowId) === copy.tableID)
    .map(({ sdata: columns }) => String(columns));
  const changedColumns = new Set(columnLists.flatMap((columns) => columns.split(',')));
  const isWholeRow = columnLists.includes('');
  const batch = createRowBatch('Code', [copy]);
  const allValues = [...valuesByColumn(batch, batch.rows[0]!)];
  const serverColumns = syncTables.Code!.ignore;
  const isChanged = (column: string) => (isWholeRow ? !serverColumns.includes(column) : changedColumns.has(column));
  return new Map(allValues.filter(([column]) => isChanged(column)));
}

/** Call this when the user's database is opened. */
export async function restoreEditedCodes(db: Db): Promise<void> {
  const [, logResult, copiesResult] = await runStatements(db, [
    // Delete the copies that are no longer needed, because their changes were sent.
    { sql: "DELETE FROM Code WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Code')" },
    { sql: "SELECT sid, sdata FROM Sync WHERE stable = 'Code' AND sstatus != 'D'" },
    { sql: 'SELECT * FROM Code' },
  ]);
  const codeChanges = logResult?.rows ?? [];
  const copies = copiesResult?.rows ?? [];
  if (!copies.length) return;
  const values = [JSON.stringify(copies.map(({ tableID }) => tableID))];
  const [storedResult] = await runStatements(sharedDb, [{ sql: `SELECT tableID FROM Code ${withListedIds}`, values }]);
  const sharedIds = new Set(storedResult?.rows.map(({ tableID }) => tableID));
  const copiesOfSharedRows = copies.filter(({ tableID }) => sharedIds.has(tableID));
  const missingRows = copies.filter(({ tableID }) => !sharedIds.has(tableID));
  await runStatements(sharedDb, [
    reserveAccessStatement,
    ...copiesOfSharedRows.map((copy) =>
      prepareUpdate('Code', getChangedValues(copy, codeChanges), Number(copy.tableID)),
    ),
    ...prepareReferenceDataInserts(missingRows),
  ]);
}
