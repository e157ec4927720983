import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { codesDb, type Db, runStatements } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { isCodeEdit } from '../writing/ownCodes';
import { NewRowIds } from './rowIds';

/*
 * The log of a changed code is the user's, its values lie in the codes' file. So a user's backup lists these codes
 * under "Code", a table that is otherwise empty in his database. So it does with the warehouse objects that he has
 * pictures of, which name them by their row id.
 */

async function unsentIds(db: Db): Promise<number[]> {
  const [found] = await runStatements(db, [{ sql: "SELECT DISTINCT sid FROM Sync WHERE stable = 'Code'" }]);
  return found?.rows.map(({ sid }) => Number(sid)) ?? [];
}

async function picturedIds(db: Db): Promise<number[]> {
  const [found] = await runStatements(db, [{ sql: "SELECT DISTINCT fiitem FROM File WHERE lower(fitable) = 'code'" }]);
  return found?.rows.map(({ fiitem }) => Number(fiitem)) ?? [];
}

/** The codes that this user has changed and not yet sent, and those that his files belong to. */
export async function readUnsentCodes(db: Db): Promise<SqlRow[]> {
  const sql = "SELECT '1' AS groupId, * FROM Code WHERE tableID IN (SELECT value FROM json_each(?)) ORDER BY tableID";
  const ids = [...(await unsentIds(db)), ...(await picturedIds(db))];
  const [found] = await runStatements(codesDb, [{ sql, values: [JSON.stringify(ids)] }]);
  return found?.rows ?? [];
}

/** Row ids differ from device to device: a code is known by the office's key, or else by its name. */
const findTwin = ({ ctype = '', rowid = '', ccode = '' }: SqlRow): Statement => ({
  sql: `SELECT * FROM Code WHERE ctype = ? AND (rowid = ? AND rowid NOT IN ('', '0') OR ccode = ? AND ccode != '')
    ORDER BY rowid = ? DESC LIMIT 1`,
  values: [ctype, rowid, ccode, rowid],
});

const cellsOf = (row: SqlRow): Map<string, SqlValue> => {
  const sheet = createRowBatch('Code', [row]);
  return valuesByColumn(sheet, sheet.rows[0]!);
};

/** Only what the user changed: of the rest, the device may have newer word. */
function changedCells(row: SqlRow, entries: readonly SqlRow[]): Map<string, SqlValue> {
  if (entries.some(({ sdata }) => !sdata)) return cellsOf(row);
  const changed = new Set(entries.flatMap(({ sdata }) => String(sdata).split(',')));
  return new Map([...cellsOf(row)].filter(([column]) => changed.has(column)));
}

interface RestoredCodes {
  /** The whole log, naming codes as this device does. An entry whose code did not come along would send a stranger. */
  log: SqlRow[];
  /** All files, likewise. */
  files: SqlRow[];
  /** For the codes' file. */
  writes: Statement[];
  undo: Statement[];
}

/** Works out how a backup's codes come onto this device. A code that was changed here too stays as it is. */
export async function prepareCodeRestore(
  db: Db,
  tables: ReadonlyMap<string, readonly SqlRow[]>,
): Promise<RestoredCodes> {
  const [rows = [], log = [], files = []] = ['Code', 'Sync', 'File'].map((table) => tables.get(table));
  const [sequences, ...twins] = await runStatements(codesDb, [
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
    ...rows.map(findTwin),
  ]);
  const ids = new NewRowIds(sequences?.rows ?? []);
  const changedHere = new Set(await unsentIds(db));
  const ofCodes = log.filter(isCodeEdit);
  const placed = new Map<string, number>();
  const [writes, undo]: [Statement[], Statement[]] = [[], []];
  for (const [place, row] of rows.entries()) {
    const [old, twin] = [String(row.tableID), twins[place]?.rows[0]];
    const entries = ofCodes.filter(({ sid }) => String(sid) === old);
    const id = twin ? Number(twin.tableID) : ids.newIdOf('Code', old);
    placed.set(old, id);
    if (twin && (!entries.length || changedHere.has(id))) continue;
    writes.push(
      ...(twin ? [prepareUpdate('Code', changedCells(row, entries), id)] : prepareInsertsWithIds('Code', [row], [id])),
    );
    undo.push(
      twin ? prepareUpdate('Code', cellsOf(twin), id) : { sql: 'DELETE FROM Code WHERE tableID = ?', values: [id] },
    );
  }
  const relinkEntry = (entry: SqlRow) => {
    if (!isCodeEdit(entry)) return [entry];
    const sid = placed.get(String(entry.sid));
    return sid && !changedHere.has(sid) ? [{ ...entry, sid }] : [];
  };
  const relinkFile = (file: SqlRow) => {
    const fiitem = String(file.fitable).toLowerCase() === 'code' && placed.get(String(file.fiitem));
    return fiitem ? { ...file, fiitem } : file;
  };
  return { log: log.flatMap(relinkEntry), files: files.map(relinkFile), writes, undo };
}
