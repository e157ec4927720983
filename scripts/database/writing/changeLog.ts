import type { SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { current } from '#session/current';
import { batchesOf } from '#values/lists';
import { type Db, getDb, runStatements } from '../files/files';
import { type SyncParams, syncTables } from '../map/syncTables';
import type { ValueOrigins } from './loggedChange';

/** Which log rows the sync button counts: those that belong to a job, events apart. */
const COUNTS = "length(sfk) > 3 AND sfk != 'undefined' AND stable != 'Event'";

/** The status of a row that only stands on this device. */
export const LOCAL_ONLY = 'I';

const STAMP = 'lastupdated';

const columns = 'stable, sid, sfk, sstatus, sdata';

/** A log row is described by the SELECT that yields it, so that it can see the row as it is stored. */
export interface LogStatement extends Statement {
  /** Besides, it yields what this device knew of the changed cells. */
  hasOldValues?: boolean;
  origins?: ValueOrigins;
}

const jobColumn = (table: string, { fk }: SyncParams): string | undefined => (table === 'Removal' ? 'rnumber' : fk);

export const syncParamsOf = (table: string): SyncParams | undefined =>
  Object.hasOwn(syncTables, table) ? syncTables[table] : undefined;

/** `id` when it is known beforehand; else the log row must follow right after its insert. */
export const prepareInsertLog = (
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  id?: number,
): LogStatement => ({
  sql: `SELECT ? AS stable, ${id === undefined ? 'last_insert_rowid()' : '?'} AS sid, ? AS sfk, 'A' AS sstatus, '' AS sdata`,
  values: [table, ...(id === undefined ? [] : [id]), values.get(jobColumn(table, params) ?? '') ?? ''],
});

/**
 * Names the columns that will differ from the stored row, and those `entered` anew: it must run before the update.
 * Where none does, the list isn't empty: that would stand for every column, over what colleagues have changed.
 * For each it keeps what the office has there as far as this device knows: first what it said before, then what has gone
 * out without an answer. By that alone a colleague's word is told from an older copy. Nobody enters a file's content.
 */
export function prepareUpdateLog(
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  id: SqlValue,
  entered: readonly string[] = [],
): LogStatement {
  const job = jobColumn(table, params);
  const compared = [...values].filter(([column]) => column !== STAMP && !params.ignore.includes(column));
  const isNamed = (column: string) => `old.${column} IS NOT ?${entered.includes(column) ? ' OR TRUE' : ''}`;
  const textOf = (column: string) => (table === 'File' ? "''" : `json_quote(old.${column})`);
  const cells = compared.map(
    ([column]) => `iif(${isNamed(column)}, '"${column}":[' || ${textOf(column)} || ']', NULL)`,
  );
  if (values.has(STAMP)) cells.push(`'"${STAMP}":[]'`);
  return {
    sql: `WITH change AS MATERIALIZED (
        SELECT old.tableID AS sid, coalesce(?, ${job ? `old.${job}` : "''"}) AS sfk,
          '{' || concat_ws(',', ${['NULL', ...cells].join(', ')}) || '}' AS before
        FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id)
      SELECT ? AS stable, sid, sfk, 'M' AS sstatus,
        coalesce((SELECT group_concat(key) FROM json_each(before)), '${STAMP}') AS sdata, before FROM change`,
    values: [(job && values.get(job)) || null, ...compared.map(([, value]) => value), id, table],
    hasOldValues: true,
  };
}

/** The same for a row that stood on this device alone: it goes as a new one, unless the office has it from a colleague by then. */
export function prepareFirstUpdateLog(...row: Parameters<typeof prepareUpdateLog>): LogStatement {
  const { sql, ...entry } = prepareUpdateLog(...row);
  return { ...entry, sql: `SELECT stable, sid, sfk, 'A' AS sstatus, '' AS sdata, before FROM (${sql})` };
}

const PIECE = 50;

/** The filled cells of a row as JSON. A function takes only so many arguments. */
const asJson = (columns: readonly string[]): string =>
  batchesOf(columns, PIECE).reduce((json, piece) => {
    const members = piece.map((name) => `'${name}', nullif(old.${name}, '')`);
    return `json_patch(${json}, json_object(${members.join(', ')}))`;
  }, "'{}'");

/** All that this device knew of a row: the row as it was, and what its changes that still wait remember. */
const knownOf = (table: string, columns: readonly string[]): string => `json_insert(coalesce(
  (SELECT json_group_array(json(sbefore)) FROM Sync WHERE stable = '${table}' AND sid = CAST(id AS TEXT)
    AND sstatus = 'M' AND sbefore != ''), '[]'), '$[#]', json(${asJson(columns)}))`;

/**
 * Keeps the office's key of the row, for nothing else will be left of it, and its own mark, in case the answer with
 * the key was lost. Of the `remembered` columns it keeps what was known here: a colleague may have worked in the row, or
 * may go on in it.
 */
export function prepareDeleteLog(
  table: string,
  params: SyncParams,
  id: SqlValue,
  remembered: readonly string[] = [],
): LogStatement {
  const job = jobColumn(table, params);
  const { pk, clientIdColumn, fk, status } = params;
  const keys = new Set([...pk.split(','), ...(clientIdColumn ? [clientIdColumn] : []), ...(fk ? [fk] : []), status]);
  const members = [...keys].map((column) => `'${column}', old.${column}`);
  const tellsBefore = remembered.length > 0;
  return {
    sql: `SELECT ? AS stable, id AS sid, coalesce(${job ? `old.${job}` : "''"}, '') AS sfk, 'D' AS sstatus,
      iif(old.tableID IS NULL, '', json_object('groupId', '1', ${members.join(', ')})) AS sdata
      ${tellsBefore ? `, iif(old.tableID IS NULL, '', ${knownOf(table, remembered)}) AS before` : ''}
      FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id
      WHERE coalesce(old.${status}, '') != '${LOCAL_ONLY}'`,
    values: [table, id],
    hasOldValues: tellsBefore,
  };
}

/** Of a cell that an entry names, whether a person has entered it. */
const IS_ENTERED = `coalesce(nullif(skinds, '') ->> ('$.' || cell.value), '') NOT IN ('filled', 'unasked')`;

/** Whether an entry of the log holds something that a person has entered. */
export const HAS_USER_INPUT = `(sstatus = 'A' OR sstatus = 'M' AND (sdata = '' OR EXISTS (
  SELECT 1 FROM json_each('["' || replace(sdata, ',', '","') || '"]') AS cell
  WHERE cell.value != '${STAMP}' AND ${IS_ENTERED})))`;

/** Writes the entry beside its row. Answers its row id and whether the sync button counts it. */
export const prepareLogWrite = ({ sql, values = [], hasOldValues, origins }: LogStatement): Statement => ({
  sql: `INSERT INTO Sync (${columns}${hasOldValues ? ', sbefore' : ''}, skinds) SELECT *, ? FROM (${sql}) RETURNING tableID AS entry, ${COUNTS} AS counted`,
  values: [origins ? JSON.stringify(origins) : '', ...values],
});

const WHOLE: ValueOrigins = { '*': 'unasked' };

/** Whether an entry only sends its row whole, because the office has deleted it. */
export const IS_RESTORE_LOG = `sstatus = 'M' AND sdata = '' AND skinds = '${JSON.stringify(WHOLE)}'`;

/**
 * The rows that fulfil the condition go whole, as the office has deleted them. What was changed in them stands in entries
 * of its own: it is all that goes when somebody else has brought them back before.
 */
export function prepareRestoreLog(table: string, condition: string, values: readonly SqlValue[]): Statement {
  const job = jobColumn(table, syncTables[table]!) ?? "''";
  const sql = `SELECT '${table}', tableID, ${job}, 'M', '' FROM ${table} WHERE ${condition}
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND ${IS_RESTORE_LOG})`;
  return prepareLogWrite({ sql, values: [...values], origins: WHOLE });
}

/** The same for an entry that was read in another file. */
export const prepareLogCopy = ({ stable, sid, sfk, sstatus, sdata, before = '' }: SqlRow): Statement => {
  const values = [stable, sid, sfk, sstatus, sdata, before] as SqlValue[];
  return prepareLogWrite({ sql: 'SELECT ?, ?, ?, ?, ?, ?', values, hasOldValues: true });
};

/** What an entry of a row that was told first has entered: its `sdata` doesn't say. */
export const ENTERED_COLUMNS = "(SELECT group_concat(key) FROM json_each(sbefore) WHERE type = 'array')";

/** Of the new rows, those in which a colleague may have a part: the check of a piece at a visit, and what his goods need, too. */
const IS_SHARED = `(stable = 'Claimentity' AND sbefore != ''
  OR stable = 'Remcost' AND (SELECT rcautocreate FROM Remcost WHERE tableID = sid) = 'Y')`;

/**
 * What went out and is over now, the office has taken. That is kept until the row has been seen there: colleagues may send
 * theirs at the same moment. Not so of a file: it would go again with its picture.
 */
export const prepareAcknowledgedCopy = (ids: readonly SqlValue[], time: string): Statement => ({
  sql: `INSERT INTO Taken (stable, sid, sdata, sfk, skinds, sbefore, lastupdated)
    SELECT stable, sid, iif(stable = 'Claimentity' AND sstatus = 'A', ${ENTERED_COLUMNS}, sdata), sfk, skinds, sbefore, ? FROM Sync
    WHERE (sstatus = 'M' AND stable != 'File' AND sdata != '' OR sstatus = 'A' AND ${IS_SHARED})
    AND lastupdated != '' AND tableID IN (SELECT value FROM json_each(?))`,
  values: [time, JSON.stringify(ids)],
});

export const prepareLogDeletion = (ids: readonly SqlValue[]): Statement => ({
  sql: 'DELETE FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))',
  values: [JSON.stringify(ids)],
});

/** Keeps the number of pending changes right without reading the log again. */
export function addToPendingCount(db: Db, results: readonly SqlResult[]): void {
  const more = results.reduce((sum, { rows }) => sum + Number(rows[0]?.counted ?? 0), 0);
  if (more && db === getDb()) current.syncCount += more;
}

/** Runs writes that take rows from the log, and counts what is left in the same transaction. */
export async function runAndCountPending(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  const results = await runStatements(db, [
    ...statements,
    { sql: `SELECT count(*) AS pending FROM Sync WHERE ${COUNTS}` },
  ]);
  if (db === getDb()) current.syncCount = Number(results.at(-1)?.rows[0]?.pending ?? 0);
  return results.slice(0, -1);
}
