import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { codesDb, type Db, runStatements } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { isCodeEdit } from '../writing/ownCodes';
import { NewRowIds } from './rowIds';

/*
 * All users of a device share the codes, which are in a database of their own. But which codes a user has changed is in
 * the user's change log. So a user's backup also contains the codes that they have changed and not sent yet. It also
 * contains the warehouse objects (which are codes, too) of which they have taken photos, because the photos refer to
 * them by their row ID.
 */

async function readChangedCodeIds(db: Db): Promise<number[]> {
  const [result] = await runStatements(db, [{ sql: "SELECT DISTINCT sid FROM Sync WHERE stable = 'Code'" }]);
  return result?.rows.map(({ sid }) => Number(sid)) ?? [];
}

async function readPhotographedCodeIds(db: Db): Promise<number[]> {
  const [result] = await runStatements(db, [{ sql: "SELECT DISTINCT fiitem FROM File WHERE lower(fitable) = 'code'" }]);
  return result?.rows.map(({ fiitem }) => Number(fiitem)) ?? [];
}

/**
 * Returns the codes for a user's backup: those that they have changed and not sent yet, and those to which their files
 * belong.
 */
export async function readUnsentCodes(db: Db): Promise<SqlRow[]> {
  const sql = "SELECT '1' AS groupId, * FROM Code WHERE tableID IN (SELECT value FROM json_each(?)) ORDER BY tableID";
  const ids = [...(await readChangedCodeIds(db)), ...(await readPhotographedCodeIds(db))];
  const [result] = await runStatements(codesDb, [{ sql, values: [JSON.stringify(ids)] }]);
  return result?.rows ?? [];
}

/**
 * Returns the statement that finds the same code on this device. It is found by the office's key or by its name,
 * because the row IDs differ on each device.
 */
const findExistingCode = ({ ctype = '', rowid = '', ccode = '' }: SqlRow): Statement => ({
  sql: `SELECT * FROM Code WHERE ctype = ? AND (rowid = ? AND rowid NOT IN ('', '0') OR ccode = ? AND ccode != '')
    ORDER BY rowid = ? DESC LIMIT 1`,
  values: [ctype, rowid, ccode, rowid],
});

const codeValuesOf = (row: SqlRow): Map<string, SqlValue> => {
  const batch = createRowBatch('Code', [row]);
  return valuesByColumn(batch, batch.rows[0]!);
};

/**
 * Returns the values that the user has changed. The device may have newer values in the other columns, so they aren't
 * restored.
 */
function changedValuesOf(row: SqlRow, logEntries: readonly SqlRow[]): Map<string, SqlValue> {
  const isWholeRowChanged = logEntries.some(({ sdata: columns }) => !columns);
  if (isWholeRowChanged) return codeValuesOf(row);
  const changedColumns = new Set(logEntries.flatMap(({ sdata: columns }) => String(columns).split(',')));
  return new Map([...codeValuesOf(row)].filter(([column]) => changedColumns.has(column)));
}

interface RestoredCodes {
  /**
   * All entries of the backup's change log, with the row IDs that the codes have on this device. Entries are left out
   * if their code isn't in the backup. Otherwise, they would send another code that has the same row ID.
   */
  log: SqlRow[];
  /** All files of the backup, with the row IDs that the codes have on this device. */
  files: SqlRow[];
  /** The statements that store the codes. */
  writes: Statement[];
  /** The statements that restore the present codes, if the rest of the backup can't be stored. */
  undo: Statement[];
}

/**
 * Prepares the codes of a user's backup to be restored on this device. Codes that the user has changed here, too, stay
 * as they are.
 */
export async function prepareCodeRestore(
  db: Db,
  backupTables: ReadonlyMap<string, readonly SqlRow[]>,
): Promise<RestoredCodes> {
  const codes = backupTables.get('Code') ?? [];
  const log = backupTables.get('Sync') ?? [];
  const files = backupTables.get('File') ?? [];
  const [sequences, ...existingCodes] = await runStatements(codesDb, [
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
    ...codes.map(findExistingCode),
  ]);
  const newRowIds = new NewRowIds(sequences?.rows ?? []);
  const idsChangedHere = new Set(await readChangedCodeIds(db));
  const codeChanges = log.filter(isCodeEdit);
  /** The row IDs on this device, by those in the backup. */
  const newIdsByOldId = new Map<string, number>();
  const writes: Statement[] = [];
  const undo: Statement[] = [];
  for (const [index, code] of codes.entries()) {
    const oldId = String(code.tableID);
    const existingCode = existingCodes[index]?.rows[0];
    const changesOfCode = codeChanges.filter(({ sid: rowId }) => String(rowId) === oldId);
    const id = existingCode ? Number(existingCode.tableID) : newRowIds.newIdOf('Code', oldId);
    newIdsByOldId.set(oldId, id);
    if (!existingCode) {
      writes.push(...prepareInsertsWithIds('Code', [code], [id]));
      undo.push({ sql: 'DELETE FROM Code WHERE tableID = ?', values: [id] });
    } else if (changesOfCode.length && !idsChangedHere.has(id)) {
      writes.push(prepareUpdate('Code', changedValuesOf(code, changesOfCode), id));
      undo.push(prepareUpdate('Code', codeValuesOf(existingCode), id));
    }
  }
  const relinkLogEntry = (entry: SqlRow) => {
    if (!isCodeEdit(entry)) return [entry];
    const newId = newIdsByOldId.get(String(entry.sid));
    return newId && !idsChangedHere.has(newId) ? [{ ...entry, sid: newId }] : [];
  };
  const relinkFile = (file: SqlRow) => {
    const newId = String(file.fitable).toLowerCase() === 'code' && newIdsByOldId.get(String(file.fiitem));
    return newId ? { ...file, fiitem: newId } : file;
  };
  return { log: log.flatMap(relinkLogEntry), files: files.map(relinkFile), writes, undo };
}
