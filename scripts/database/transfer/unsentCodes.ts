import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { type Db, runStatements, sharedDb } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { isReferenceDataEdit } from '../writing/ownCodes';
import { NewRowIds } from './rowIds';

/*
 * All users of a device share the reference data (table `Code`), which is in a database of its own. But the changes of
 * a user are in the user's change log. So a user's backup also contains the reference data that they have changed and
 * not sent yet. It also contains the warehouse objects of which they have taken photos. These objects are reference
 * data, too, and the photos refer to them by their row ID.
 */

async function readChangedCodeIds(db: Db): Promise<number[]> {
  const [result] = await runStatements(db, [{ sql: "SELECT DISTINCT sid AS rowId FROM Sync WHERE stable = 'Code'" }]);
  return result?.rows.map(({ rowId }) => Number(rowId)) ?? [];
}

async function readPhotographedCodeIds(db: Db): Promise<number[]> {
  const sql = "SELECT DISTINCT fiitem AS rowId FROM File WHERE lower(fitable) = 'code'";
  const [result] = await runStatements(db, [{ sql }]);
  return result?.rows.map(({ rowId }) => Number(rowId)) ?? [];
}

export async function readUnsentReferenceData(db: Db): Promise<SqlRow[]> {
  const sql = "SELECT '1' AS groupId, * FROM Code WHERE tableID IN (SELECT value FROM json_each(?)) ORDER BY tableID";
  const ids = [...(await readChangedCodeIds(db)), ...(await readPhotographedCodeIds(db))];
  const [result] = await runStatements(sharedDb, [{ sql, values: [JSON.stringify(ids)] }]);
  return result?.rows ?? [];
}

/** Finds a row by the server's key or by its code, because the row IDs differ on each device. */
const prepareExistingRowQuery = ({ ctype: type = '', rowid: key = '', ccode: code = '' }: SqlRow): Statement => ({
  sql: `SELECT * FROM Code WHERE ctype = ? AND (rowid = ? AND rowid NOT IN ('', '0') OR ccode = ? AND ccode != '')
    ORDER BY rowid = ? DESC LIMIT 1`,
  values: [type, key, code, key],
});

const codeValuesOf = (row: SqlRow): Map<string, SqlValue> => {
  const batch = createRowBatch('Code', [row]);
  return valuesByColumn(batch, batch.rows[0]!);
};

/** The other values aren't restored, because this device may have newer ones. */
function changedValuesOf(row: SqlRow, logEntries: readonly SqlRow[]): Map<string, SqlValue> {
  const isWholeRowChanged = logEntries.some(({ sdata: columns }) => !columns);
  if (isWholeRowChanged) return codeValuesOf(row);
  const changedColumns = new Set(logEntries.flatMap(({ sdata: columns }) => String(columns).split(',')));
  return new Map([...codeValuesOf(row)].filter(([column]) => changedColumns.has(column)));
}

interface RestoredCodes {
  /**
   * The backup's change log, with the row IDs that the reference data has on this device. Changes of reference data are
   * left out if their row isn't in the backup. Otherwise, they would send another row that has the same row ID.
   */
  log: SqlRow[];
  /** All files of the backup, with the row IDs that the reference data has on this device. */
  files: SqlRow[];
  writes: Statement[];
  /** Reverses `writes`, if the rest of the backup can't be stored. */
  undo: Statement[];
}

/** Rows that the user has also changed on this device stay as they are. */
export async function prepareReferenceDataRestore(
  db: Db,
  backupTables: ReadonlyMap<string, readonly SqlRow[]>,
): Promise<RestoredCodes> {
  const referenceRows = backupTables.get('Code') ?? [];
  const log = backupTables.get('Sync') ?? [];
  const files = backupTables.get('File') ?? [];
  const [sequences, ...existingRows] = await runStatements(sharedDb, [
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
    ...referenceRows.map(prepareExistingRowQuery),
  ]);
  const newRowIds = new NewRowIds(sequences?.rows ?? []);
  const idsChangedHere = new Set(await readChangedCodeIds(db));
  const referenceDataChanges = log.filter(isReferenceDataEdit);
  const localIdsByBackupId = new Map<string, number>();
  const writes: Statement[] = [];
  const undo: Statement[] = [];
  for (const [index, referenceRow] of referenceRows.entries()) {
    const backupId = String(referenceRow.tableID);
    const existingRow = existingRows[index]?.rows[0];
    const changesOfRow = referenceDataChanges.filter(({ sid: rowId }) => String(rowId) === backupId);
    const localId = existingRow ? Number(existingRow.tableID) : newRowIds.newIdOf('Code', backupId);
    localIdsByBackupId.set(backupId, localId);
    const wasOnlyChangedInBackup = changesOfRow.length > 0 && !idsChangedHere.has(localId);
    if (!existingRow) {
      writes.push(...prepareInsertsWithIds('Code', [referenceRow], [localId]));
      undo.push({ sql: 'DELETE FROM Code WHERE tableID = ?', values: [localId] });
    } else if (wasOnlyChangedInBackup) {
      writes.push(prepareUpdate('Code', changedValuesOf(referenceRow, changesOfRow), localId));
      undo.push(prepareUpdate('Code', codeValuesOf(existingRow), localId));
    }
  }
  const relinkLogEntry = (entry: SqlRow) => {
    if (!isReferenceDataEdit(entry)) return [entry];
    const localId = localIdsByBackupId.get(String(entry.sid));
    return localId && !idsChangedHere.has(localId) ? [{ ...entry, sid: localId }] : [];
  };
  const relinkFile = (file: SqlRow) => {
    const belongsToCode = String(file.fitable).toLowerCase() === 'code';
    const localId = belongsToCode && localIdsByBackupId.get(String(file.fiitem));
    return localId ? { ...file, fiitem: localId } : file;
  };
  return { log: log.flatMap(relinkLogEntry), files: files.map(relinkFile), writes, undo };
}
