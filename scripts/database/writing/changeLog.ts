import type { SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { current } from '#session/current';
import { batchesOf } from '#values/lists';
import { type Db, getDb, runStatements } from '../files/files';
import { type SyncParams, syncTables } from '../map/syncTables';
import type { ValueOrigins } from './loggedChange';

/*
 * The SQL for the change log. Its entries are written in the same transaction as the rows themselves, and by SQL alone,
 * so that they can be compared with what is stored at that moment. `loggedChange` says what the columns of an entry
 * mean.
 */

/** The entries that the button for synchronising counts: those that belong to a job or a day, except for events. */
const IS_COUNTED = "length(sfk) > 3 AND sfk != 'undefined' AND stable != 'Event'";

/** The status of a row that is only stored on this device, and that the office doesn't get. */
export const LOCAL_ONLY = 'I';

const TIMESTAMP = 'lastupdated';

const columnsOfEntry = 'stable, sid, sfk, sstatus, sdata';

/** A SELECT statement that returns the columns of an entry for the change log. */
export interface LogStatement extends Statement {
  /** It also returns what the office has in the changed columns (`sbefore`). */
  hasServerValues?: boolean;
  /** How the columns have got their values. */
  valueOrigins?: ValueOrigins;
}

const jobColumnOf = (table: string, { fk }: SyncParams): string | undefined => (table === 'Removal' ? 'rnumber' : fk);

/** Returns what the synchronisation needs to know of a table, or undefined for a table that is never sent. */
export const syncParamsOf = (table: string): SyncParams | undefined =>
  Object.hasOwn(syncTables, table) ? syncTables[table] : undefined;

/**
 * Prepares the entry for a new row. Without a row ID, the entry must be written immediately after the row was inserted.
 */
export const prepareInsertLog = (
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  rowId?: number,
): LogStatement => ({
  sql: `SELECT ? AS stable, ${rowId === undefined ? 'last_insert_rowid()' : '?'} AS sid, ? AS sfk, 'A' AS sstatus, '' AS sdata`,
  values: [table, ...(rowId === undefined ? [] : [rowId]), values.get(jobColumnOf(table, params) ?? '') ?? ''],
});

/**
 * Prepares the entry for a changed row. It must be written before the row itself, because only columns whose new value
 * differs from the stored one are logged. `enteredColumns` are logged in any case.
 *
 * With each column, the entry keeps the stored value. When the office later sends the row, this tells whether a
 * colleague has changed it. The values of files aren't kept, because they contain whole pictures.
 */
export function prepareUpdateLog(
  table: string,
  params: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  rowId: SqlValue,
  enteredColumns: readonly string[] = [],
): LogStatement {
  const jobColumn = jobColumnOf(table, params);
  const newValues = [...values].filter(([column]) => column !== TIMESTAMP && !params.ignore.includes(column));
  const hasChanged = (column: string) => `old.${column} IS NOT ?${enteredColumns.includes(column) ? ' OR TRUE' : ''}`;
  const storedValue = (column: string) => (table === 'File' ? "''" : `json_quote(old.${column})`);
  // For each changed column, this is a part of a JSON object, such as "rcdesc":["Chair"].
  const jsonParts = newValues.map(
    ([column]) => `iif(${hasChanged(column)}, '"${column}":[' || ${storedValue(column)} || ']', NULL)`,
  );
  if (values.has(TIMESTAMP)) jsonParts.push(`'"${TIMESTAMP}":[]'`);
  return {
    // If no column has changed, the list of columns contains the timestamp. An empty list would stand for all columns.
    sql: `WITH change AS MATERIALIZED (
        SELECT old.tableID AS sid, coalesce(?, ${jobColumn ? `old.${jobColumn}` : "''"}) AS sfk,
          '{' || concat_ws(',', ${['NULL', ...jsonParts].join(', ')}) || '}' AS before
        FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id)
      SELECT ? AS stable, sid, sfk, 'M' AS sstatus,
        coalesce((SELECT group_concat(key) FROM json_each(before)), '${TIMESTAMP}') AS sdata, before FROM change`,
    values: [(jobColumn && values.get(jobColumn)) || null, ...newValues.map(([, value]) => value), rowId, table],
    hasServerValues: true,
  };
}

/**
 * Prepares the entry for the first change of a row that was only stored on this device so far. The office gets it as a
 * new row. If it has got the same row from a colleague in the meantime, only the changed columns count.
 */
export function prepareFirstUpdateLog(...parameters: Parameters<typeof prepareUpdateLog>): LogStatement {
  const { sql, ...entry } = prepareUpdateLog(...parameters);
  return { ...entry, sql: `SELECT stable, sid, sfk, 'A' AS sstatus, '' AS sdata, before FROM (${sql})` };
}

/** The number of arguments of an SQL function is limited, and each column needs two. */
const COLUMNS_PER_FUNCTION = 50;

/** Returns SQL for a JSON object with all values of a row that aren't empty. */
const createRowJson = (columns: readonly string[]): string =>
  batchesOf(columns, COLUMNS_PER_FUNCTION).reduce((json, batch) => {
    const members = batch.map((column) => `'${column}', nullif(old.${column}, '')`);
    return `json_patch(${json}, json_object(${members.join(', ')}))`;
  }, "'{}'");

/**
 * Returns SQL for everything that this device knows of a row before it is deleted: the office's values from its pending
 * changes, and at the end of the list the row itself.
 */
const createDeletedRowJson = (table: string, columns: readonly string[]): string => `json_insert(coalesce(
  (SELECT json_group_array(json(sbefore)) FROM Sync WHERE stable = '${table}' AND sid = CAST(id AS TEXT)
    AND sstatus = 'M' AND sbefore != ''), '[]'), '$[#]', json(${createRowJson(columns)}))`;

/**
 * Prepares the entry for a deleted row. It keeps the keys of the row, because nothing else will be left of it. A row
 * that the office may not have acknowledged yet is known by its client ID.
 *
 * `rememberedColumns` are kept as well. If a colleague has changed the row without knowing of the deletion, it is
 * restored with them.
 */
export function prepareDeleteLog(
  table: string,
  params: SyncParams,
  rowId: SqlValue,
  rememberedColumns: readonly string[] = [],
): LogStatement {
  const jobColumn = jobColumnOf(table, params);
  const { pk, clientIdColumn, fk, status } = params;
  const keys = new Set([...pk.split(','), ...(clientIdColumn ? [clientIdColumn] : []), ...(fk ? [fk] : []), status]);
  const members = [...keys].map((column) => `'${column}', old.${column}`);
  const isRowRemembered = rememberedColumns.length > 0;
  const rememberedRow = isRowRemembered
    ? `, iif(old.tableID IS NULL, '', ${createDeletedRowJson(table, rememberedColumns)}) AS before`
    : '';
  return {
    sql: `SELECT ? AS stable, id AS sid, coalesce(${jobColumn ? `old.${jobColumn}` : "''"}, '') AS sfk, 'D' AS sstatus,
      iif(old.tableID IS NULL, '', json_object('groupId', '1', ${members.join(', ')})) AS sdata
      ${rememberedRow}
      FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id
      WHERE coalesce(old.${status}, '') != '${LOCAL_ONLY}'`,
    values: [table, rowId],
    hasServerValues: isRowRemembered,
  };
}

/** Whether a column of an entry was entered by the user, and not written by the app. */
const IS_ENTERED = `coalesce(nullif(skinds, '') ->> ('$.' || cell.value), '') NOT IN ('filled', 'unasked')`;

/**
 * Whether an entry contains anything that the user has entered: a new row, a whole row, or at least one such column.
 */
export const HAS_USER_INPUT = `(sstatus = 'A' OR sstatus = 'M' AND (sdata = '' OR EXISTS (
  SELECT 1 FROM json_each('["' || replace(sdata, ',', '","') || '"]') AS cell
  WHERE cell.value != '${TIMESTAMP}' AND ${IS_ENTERED})))`;

/**
 * Prepares the statement that adds an entry to the change log. It returns the ID of the entry, and whether the button
 * for synchronising counts it.
 */
export const prepareLogWrite = ({ sql, values = [], hasServerValues, valueOrigins }: LogStatement): Statement => ({
  sql: `INSERT INTO Sync (${columnsOfEntry}${hasServerValues ? ', sbefore' : ''}, skinds) SELECT *, ? FROM (${sql})
    RETURNING tableID AS entry, ${IS_COUNTED} AS counted`,
  values: [valueOrigins ? JSON.stringify(valueOrigins) : '', ...values],
});

const ALL_COLUMNS_UNASKED: ValueOrigins = { '*': 'unasked' };

/** Whether an entry only sends a whole row again, because the office has deleted it. */
export const IS_RESEND_ENTRY = `sstatus = 'M' AND sdata = '' AND skinds = '${JSON.stringify(ALL_COLUMNS_UNASKED)}'`;

/**
 * Prepares entries that send whole rows again, because the office has deleted them. `condition` selects the rows. The
 * user's changes of them have entries of their own. If somebody else has restored a row before, only those are sent.
 */
export function prepareResendStatement(table: string, condition: string, values: readonly SqlValue[]): Statement {
  const jobColumn = jobColumnOf(table, syncTables[table]!) ?? "''";
  const sql = `SELECT '${table}', tableID, ${jobColumn}, 'M', '' FROM ${table} WHERE ${condition}
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND ${IS_RESEND_ENTRY})`;
  return prepareLogWrite({ sql, values: [...values], valueOrigins: ALL_COLUMNS_UNASKED });
}

/** Prepares an entry whose columns were already read, in another database. */
export const prepareLogCopy = ({ stable, sid, sfk, sstatus, sdata, before = '' }: SqlRow): Statement => {
  const values = [stable, sid, sfk, sstatus, sdata, before] as SqlValue[];
  return prepareLogWrite({ sql: 'SELECT ?, ?, ?, ?, ?, ?', values, hasServerValues: true });
};

/**
 * The columns that were entered in a row that `prepareFirstUpdateLog` has logged. As for all new rows, its `sdata` is
 * empty, but `sbefore` has a list of values for each of these columns.
 */
export const ENTERED_COLUMNS = "(SELECT group_concat(key) FROM json_each(sbefore) WHERE type = 'array')";

/**
 * Whether a colleague may have created the same new row: the check of an item at a diary entry, or a material that was
 * calculated from the items (`rcautocreate`).
 */
const IS_SHARED = `(stable = 'Claimentity' AND sbefore != ''
  OR stable = 'Remcost' AND (SELECT rcautocreate FROM Remcost WHERE tableID = sid) = 'Y')`;

/**
 * Prepares the statement that copies acknowledged changes into the table `Taken`. They are kept there until the updates
 * of their job have shown that no colleague has overwritten them. Only changes that were really sent are copied. Files
 * are left out, because they would be sent again with their whole contents.
 */
export const prepareAcknowledgedCopy = (ids: readonly SqlValue[], time: string): Statement => ({
  sql: `INSERT INTO Taken (stable, sid, sdata, sfk, skinds, sbefore, lastupdated)
    SELECT stable, sid, iif(stable = 'Claimentity' AND sstatus = 'A', ${ENTERED_COLUMNS}, sdata), sfk, skinds, sbefore, ?
    FROM Sync
    WHERE (sstatus = 'M' AND stable != 'File' AND sdata != '' OR sstatus = 'A' AND ${IS_SHARED})
    AND lastupdated != '' AND tableID IN (SELECT value FROM json_each(?))`,
  values: [time, JSON.stringify(ids)],
});

export const prepareLogDeletion = (ids: readonly SqlValue[]): Statement => ({
  sql: 'DELETE FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))',
  values: [JSON.stringify(ids)],
});

/** Adds new entries to the number of pending changes that the user sees, without counting the whole log again. */
export function addToPendingCount(db: Db, results: readonly SqlResult[]): void {
  const newCount = results.reduce((sum, { rows }) => sum + Number(rows[0]?.counted ?? 0), 0);
  if (newCount && db === getDb()) current.syncCount += newCount;
}

/** Runs statements that may remove entries from the log, and counts the remaining ones in the same transaction. */
export async function runAndCountPending(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  const countStatement = { sql: `SELECT count(*) AS pending FROM Sync WHERE ${IS_COUNTED}` };
  const results = await runStatements(db, [...statements, countStatement]);
  if (db === getDb()) current.syncCount = Number(results.at(-1)?.rows[0]?.pending ?? 0);
  return results.slice(0, -1);
}
