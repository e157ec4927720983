import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { codes, type Db, run } from '../files/files';
import { insertAs, sheetOf, update, valuesOf } from '../files/sheet';
import { RowIds } from './rowIds';

/*
 * The log of a changed code is the user's, its values lie in the codes' file. So a user's backup lists these codes
 * under "Code", a table that is otherwise empty in his database.
 */

async function unsentIds(db: Db): Promise<number[]> {
  const [found] = await run(db, [{ sql: "SELECT DISTINCT sid FROM Sync WHERE stable = 'Code'" }]);
  return found?.rows.map(({ sid }) => Number(sid)) ?? [];
}

/** The codes that this user has changed and not yet sent. */
export async function unsentCodes(db: Db): Promise<SqlRow[]> {
  const sql = "SELECT '1' AS groupId, * FROM Code WHERE tableID IN (SELECT value FROM json_each(?)) ORDER BY tableID";
  const [found] = await run(codes, [{ sql, values: [JSON.stringify(await unsentIds(db))] }]);
  return found?.rows ?? [];
}

/** Row ids differ from device to device: a code is known by the office's key, or else by its name. */
const findTwin = ({ ctype = '', rowid = '', ccode = '' }: SqlRow): Statement => ({
  sql: `SELECT * FROM Code WHERE ctype = ? AND (rowid = ? AND rowid NOT IN ('', '0') OR ccode = ? AND ccode != '')
    ORDER BY rowid = ? DESC LIMIT 1`,
  values: [ctype, rowid, ccode, rowid],
});

const cellsOf = (row: SqlRow): Map<string, SqlValue> => {
  const sheet = sheetOf('Code', [row]);
  return valuesOf(sheet, sheet.rows[0]!);
};

/** Only what the user changed: of the rest, the device may have newer word. */
function changedCells(row: SqlRow, entries: readonly SqlRow[]): Map<string, SqlValue> {
  if (entries.some(({ sdata }) => !sdata)) return cellsOf(row);
  const changed = new Set(entries.flatMap(({ sdata }) => String(sdata).split(',')));
  return new Map([...cellsOf(row)].filter(([column]) => changed.has(column)));
}

const needsCode = ({ stable, sstatus }: SqlRow): boolean => stable === 'Code' && sstatus !== 'D';

export interface RestoredCodes {
  /** The whole log, naming codes as this device does. An entry whose code did not come along would send a stranger. */
  log: SqlRow[];
  /** For the codes' file. */
  writes: Statement[];
  undo: Statement[];
}

/** Works out how a backup's changed codes come onto this device. A code that was changed here too stays as it is. */
export async function restoredCodes(db: Db, rows: readonly SqlRow[], log: readonly SqlRow[]): Promise<RestoredCodes> {
  const [sequences, ...twins] = await run(codes, [
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
    ...rows.map(findTwin),
  ]);
  const ids = new RowIds(sequences?.rows ?? []);
  const changedHere = new Set(await unsentIds(db));
  const ofCodes = log.filter(needsCode);
  const placed = new Map<string, number>();
  const [writes, undo]: [Statement[], Statement[]] = [[], []];
  for (const [place, row] of rows.entries()) {
    const [old, twin] = [String(row.tableID), twins[place]?.rows[0]];
    const entries = ofCodes.filter(({ sid }) => String(sid) === old);
    if (!entries.length || changedHere.has(Number(twin?.tableID))) continue;
    const id = twin ? Number(twin.tableID) : ids.of('Code', old);
    placed.set(old, id);
    writes.push(...(twin ? [update('Code', changedCells(row, entries), id)] : insertAs('Code', [row], [id])));
    undo.push(twin ? update('Code', cellsOf(twin), id) : { sql: 'DELETE FROM Code WHERE tableID = ?', values: [id] });
  }
  const relinked = log.flatMap((entry) => {
    if (!needsCode(entry)) return [entry];
    const sid = placed.get(String(entry.sid));
    return sid ? [{ ...entry, sid }] : [];
  });
  return { log: relinked, writes, undo };
}
