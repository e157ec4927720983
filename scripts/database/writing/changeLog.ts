import type { SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { current } from '#session/current';
import { piecesOf } from '#values/lists';
import { type Db, getDb, run } from '../files/files';
import { type SyncParams, syncTables } from '../map/syncTables';

/** Which log rows the sync button counts: those that belong to a job, events apart. */
export const COUNTS = "length(sfk) > 3 AND sfk != 'undefined' AND stable != 'Event'";

const STAMP = 'lastupdated';

const columns = 'stable, sid, sfk, sstatus, sdata';

/** A log row is described by the SELECT that yields it, so that it can see the row as it is stored. */
export interface LogEntry extends Statement {
  /** Besides, it yields what the changed cells said before. */
  tellsBefore?: boolean;
}

const jobColumn = (table: string, { fk }: SyncParams): string | undefined => (table === 'Removal' ? 'rnumber' : fk);

export const paramsOf = (table: string): SyncParams | undefined =>
  Object.hasOwn(syncTables, table) ? syncTables[table] : undefined;

/** `id` when it is known beforehand; else the log row must follow right after its insert. */
export const added = (
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  id?: number,
): LogEntry => ({
  sql: `SELECT ? AS stable, ${id === undefined ? 'last_insert_rowid()' : '?'} AS sid, ? AS sfk, 'A' AS sstatus, '' AS sdata`,
  values: [table, ...(id === undefined ? [] : [id]), values.get(jobColumn(table, params) ?? '') ?? ''],
});

/**
 * Names the columns that will differ from the stored row, and those `entered` anew: it must run before the update.
 * Where none does, the list isn't empty: that would stand for every column, over what colleagues have changed.
 * What they said before tells a colleague's older copy of the row from his own entry; nobody enters a file's content.
 */
export function changed(
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  id: SqlValue,
  entered: readonly string[] = [],
): LogEntry {
  const job = jobColumn(table, params);
  const compared = [...values].filter(([column]) => column !== STAMP && !params.ignore.includes(column));
  const isNamed = (column: string) => `old.${column} IS NOT ?${entered.includes(column) ? ' OR TRUE' : ''}`;
  const textOf = (column: string) => (table === 'File' ? "'null'" : `json_quote(old.${column})`);
  const cells = compared.map(([column]) => `iif(${isNamed(column)}, '"${column}":' || ${textOf(column)}, NULL)`);
  if (values.has(STAMP)) cells.push(`'"${STAMP}":null'`);
  return {
    sql: `WITH change AS MATERIALIZED (
        SELECT old.tableID AS sid, coalesce(?, ${job ? `old.${job}` : "''"}) AS sfk,
          '{' || concat_ws(',', ${['NULL', ...cells].join(', ')}) || '}' AS before
        FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id)
      SELECT ? AS stable, sid, sfk, 'M' AS sstatus,
        coalesce((SELECT group_concat(key) FROM json_each(before)), '${STAMP}') AS sdata, before FROM change`,
    values: [(job && values.get(job)) || null, ...compared.map(([, value]) => value), id, table],
    tellsBefore: true,
  };
}

/**
 * Keeps the office's key of the row, for nothing else will be left of it, and its own mark, in case the answer with
 * the key was lost. Rows marked "I" never travel.
 */
export function removed(table: string, params: SyncParams, id: SqlValue): LogEntry {
  const job = jobColumn(table, params);
  const { pk, unique, fk, status } = params;
  const keys = new Set([...pk.split(','), ...(unique ? [unique] : []), ...(fk ? [fk] : []), status]);
  const members = [...keys].map((column) => `'${column}', old.${column}`);
  return {
    sql: `SELECT ? AS stable, id AS sid, coalesce(${job ? `old.${job}` : "''"}, '') AS sfk, 'D' AS sstatus,
      iif(old.tableID IS NULL, '', json_object('groupId', '1', ${members.join(', ')})) AS sdata
      FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id
      WHERE coalesce(old.${status}, '') != 'I'`,
    values: [table, id],
  };
}

const PIECE = 50;

/** The office says of a piece that there are photos. Of his own, the user knows before. */
const HAS_PHOTOS = `iif(EXISTS (SELECT 1 FROM File WHERE File.rpidnumber = Remcost.rpidnumber AND fitable = 'Remcost'
  AND fiitem = CAST(Remcost.tableID AS TEXT)), 'Yes', rchasimage)`;

/** The filled cells of a row as JSON. A function takes only so many arguments. */
const asJson = (columns: readonly string[]): string =>
  piecesOf(columns, PIECE).reduce((json, piece) => {
    const members = piece.map((name) => `'${name}', nullif(${name === 'rchasimage' ? HAS_PHOTOS : name}, '')`);
    return `json_patch(${json}, json_object(${members.join(', ')}))`;
  }, "'{}'");

/** Completes the entry of a deletion with the row as it was: a colleague may go on in it meanwhile. */
export const remembered = (table: string, columns: readonly string[], id: SqlValue): Statement => ({
  sql: `UPDATE Sync SET scounts = coalesce((SELECT ${asJson(columns)} FROM ${table} WHERE tableID = ?1), '')
    WHERE tableID = last_insert_rowid() AND stable = ?2 AND sid = ?3 AND sstatus = 'D'`,
  values: [id, table, String(id)],
});

/** The newest entry before the one just written that changes this column; the row as it was stands for none. */
const countBefore = (column: string): string => `json((SELECT count FROM (
    SELECT tableID, nullif(scounts, '') -> '$.${column}' AS count FROM Sync WHERE stable = ?1 AND sid = ?2 AND sstatus = 'M'
      AND tableID < last_insert_rowid() AND (sdata = '' OR instr(',' || sdata || ',', ',${column},'))
    UNION ALL SELECT 0, json_array(old.${column})) ORDER BY tableID DESC LIMIT 1))`;

/**
 * Completes the entry just written, of figures that were counted up or down: for each, what the office may have in its
 * place. The first is the figure from which the count started; those that were sent since without an answer follow.
 * A figure that was entered and not sent yet is nobody's count: it stays as it is.
 */
export const counted = (table: string, columns: readonly string[], id: SqlValue): Statement => ({
  sql: `UPDATE Sync SET scounts = (
    SELECT json_object(${columns.map((column) => `'${column}', ${countBefore(column)}`).join(', ')})
    FROM ${table} AS old WHERE old.tableID = ?2) WHERE tableID = last_insert_rowid()`,
  values: [table, String(id)],
});

/** What an entry says of cells that nobody has entered. */
const marked = (unasked: readonly string[], filled: readonly string[] = []): string =>
  JSON.stringify(
    Object.fromEntries([
      ...unasked.map((column) => [column, 'unasked']),
      ...filled.map((column) => [column, 'filled']),
    ]),
  );

/** Completes the entry just written, of cells that nobody has entered. */
export const notEntered = (...cells: Parameters<typeof marked>): Statement => ({
  sql: 'UPDATE Sync SET scounts = ? WHERE tableID = last_insert_rowid()',
  values: [marked(...cells)],
});

/** Whether an entry of the log holds something that a person has entered. */
export const IS_WORK = `(sstatus = 'A' OR sstatus = 'M' AND (sdata = '' OR EXISTS (
  SELECT 1 FROM json_each('["' || replace(sdata, ',', '","') || '"]') AS cell
  WHERE cell.value != '${STAMP}' AND json_type(nullif(scounts, ''), '$.' || cell.value) IS NOT 'text')))`;

/** Writes the entry beside its row. Answers its row id and whether the sync button counts it. */
export const logged = ({ sql, values = [], tellsBefore }: LogEntry, unasked: readonly string[] = []): Statement => ({
  sql: `INSERT INTO Sync (${columns}${tellsBefore ? ', sbefore' : ''}, scounts) SELECT *, ? FROM (${sql}) RETURNING tableID AS entry, ${COUNTS} AS counted`,
  values: [unasked.length ? marked(unasked) : '', ...values],
});

/** Whether an entry only sends its row whole, because the office has deleted it. */
export const IS_RESTORED = `sstatus = 'M' AND sdata = '' AND scounts = '${marked(['*'])}'`;

/**
 * The rows that fulfil the condition go whole, as the office has deleted them. What was changed in them stands in entries
 * of its own: it is all that goes when somebody else has brought them back before.
 */
export function restored(table: string, condition: string, values: readonly SqlValue[]): Statement {
  const job = jobColumn(table, syncTables[table]!) ?? "''";
  const sql = `SELECT '${table}', tableID, ${job}, 'M', '' FROM ${table} WHERE ${condition}
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND ${IS_RESTORED})`;
  return logged({ sql, values: [...values] }, ['*']);
}

/** The same for an entry that was read in another file. */
export const copied = ({ stable, sid, sfk, sstatus, sdata }: SqlRow): Statement =>
  logged({ sql: 'SELECT ?, ?, ?, ?, ?', values: [stable, sid, sfk, sstatus, sdata] as SqlValue[] });

export const deleteEntries = (ids: readonly SqlValue[]): Statement => ({
  sql: 'DELETE FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))',
  values: [JSON.stringify(ids)],
});

/** Keeps the number of pending changes right without reading the log again. */
export function addToCount(db: Db, results: readonly SqlResult[]): void {
  const more = results.reduce((sum, { rows }) => sum + Number(rows[0]?.counted ?? 0), 0);
  if (more && db === getDb()) current.syncCount += more;
}

/** Runs writes that take rows from the log, and counts what is left in the same transaction. */
export async function runAndCount(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  const results = await run(db, [...statements, { sql: `SELECT count(*) AS pending FROM Sync WHERE ${COUNTS}` }]);
  if (db === getDb()) current.syncCount = Number(results.at(-1)?.rows[0]?.pending ?? 0);
  return results.slice(0, -1);
}
