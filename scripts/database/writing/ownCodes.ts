import type { SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { codesDb, type Db, runStatements } from '../files/files';
import { createRowBatch, prepareInsertsWithIds, prepareUpdate, valuesByColumn } from '../files/rowBatch';
import { reserveAccessStatement } from '../files/schema';
import { syncTables } from '../map/syncTables';

/*
 * Everybody on the device shares the codes, settings included, and what one receives or chooses stands there for the
 * next. So each user's own file holds a copy of the codes that he has changed and not sent yet: when he comes back,
 * his changes are put in place again, and go to the office as he made them.
 */

const listed = 'WHERE tableID IN (SELECT value FROM json_each(?))';

const insertRows = (rows: readonly SqlRow[]): Statement[] =>
  prepareInsertsWithIds(
    'Code',
    rows,
    rows.map(({ tableID }) => Number(tableID)),
  );

export const isCodeEdit = ({ stable, sstatus }: SqlRow): boolean => stable === 'Code' && sstatus !== 'D';

/** For the user's own file: the codes that these entries of his log name, as they stand now. */
export async function prepareCodeCopies(log: readonly SqlRow[]): Promise<Statement[]> {
  const changed = log.filter(isCodeEdit);
  if (!changed.length) return [];
  const values = [JSON.stringify(changed.map(({ sid }) => Number(sid)))];
  const [found] = await runStatements(codesDb, [{ sql: `SELECT * FROM Code ${listed}`, values }]);
  return [{ sql: `DELETE FROM Code ${listed}`, values }, ...insertRows(found?.rows ?? [])];
}

/** What the user has changed of this code; an entry that names no column stands for all that is not the office's to say. */
function editsOf(copy: SqlRow, log: readonly SqlRow[]): Map<string, SqlValue> {
  const named = log.filter(({ sid }) => Number(sid) === copy.tableID).map(({ sdata }) => String(sdata));
  const edited = new Set(named.flatMap((columns) => columns.split(',')));
  const isWhole = named.includes('');
  const sheet = createRowBatch('Code', [copy]);
  const cells = [...valuesByColumn(sheet, sheet.rows[0]!)];
  return new Map(cells.filter(([name]) => (isWhole ? !syncTables.Code!.ignore.includes(name) : edited.has(name))));
}

/** For the moment in which the user's file is opened. */
export async function restoreEditedCodes(db: Db): Promise<void> {
  const [, log, copies] = await runStatements(db, [
    { sql: "DELETE FROM Code WHERE tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Code')" },
    { sql: "SELECT sid, sdata FROM Sync WHERE stable = 'Code' AND sstatus != 'D'" },
    { sql: 'SELECT * FROM Code' },
  ]);
  const rows = copies?.rows ?? [];
  if (!rows.length) return;
  const values = [JSON.stringify(rows.map(({ tableID }) => tableID))];
  const [found] = await runStatements(codesDb, [{ sql: `SELECT tableID FROM Code ${listed}`, values }]);
  const known = new Set(found?.rows.map(({ tableID }) => tableID));
  const [stored, gone] = [
    rows.filter(({ tableID }) => known.has(tableID)),
    rows.filter((row) => !known.has(row.tableID)),
  ];
  await runStatements(codesDb, [
    reserveAccessStatement,
    ...stored.map((copy) => prepareUpdate('Code', editsOf(copy, log?.rows ?? []), Number(copy.tableID))),
    ...insertRows(gone),
  ]);
}
