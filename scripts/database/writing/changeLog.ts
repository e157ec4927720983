import type { SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { current } from '#session/current';
import { batchesOf } from '#values/lists';
import { type Db, getDb, runStatements } from '../files/files';
import { type SyncParams, syncTables } from '../map/syncTables';
import { VALUE_ORIGINS, type ValueOrigins } from './loggedChange';

/*
 * The SQL for the change log (table `Sync`). An entry is written in the same transaction as the row itself, and by SQL
 * alone, so that the new values can be compared with those that are stored at that moment. Only reference data is in
 * another database. So its entries are created there, and then copied into the user's change log (`prepareLogCopy`).
 *
 * The columns of an entry are:
 * - `stable`, `sid`: the table and the row ID of the changed row
 * - `sfk`: the number of the job to which the row belongs, or a day
 * - `sstatus`: "A" (added), "M" (changed) or "D" (deleted)
 * - `sdata`: the changed columns, or the keys of a deleted row
 * - `sbefore`: the server's values from before the change, as far as this device knows them
 * - `skinds`: how the columns got their values
 * - `lastupdated`: an empty text if the change wasn't sent, otherwise the time of the server's last reply before it was
 *   sent
 */

/** The entries that the sync button counts: those of a job or a day, except for events. */
const IS_COUNTED = "length(sfk) > 3 AND sfk != 'undefined' AND stable != 'Event'";

/** The status of a row that isn't sent to the server. */
export const LOCAL_ONLY = 'I';

const TIMESTAMP = 'lastupdated';

const columnsOfEntry = 'stable, sid, sfk, sstatus, sdata';

/** A SELECT statement that returns the columns of an entry for the change log. */
export interface LogStatement extends Statement {
  /** Whether the statement also returns the server's values (`sbefore`), as its last column. */
  hasPreviousValues?: boolean;
  valueOrigins?: ValueOrigins;
}

const jobColumnOf = (table: string, { fk }: SyncParams): string | undefined => (table === 'Removal' ? 'rnumber' : fk);

/** Returns undefined for a table that is never sent. */
export const syncParamsOf = (table: string): SyncParams | undefined =>
  Object.hasOwn(syncTables, table) ? syncTables[table] : undefined;

/** Without `rowId`, the entry must be written immediately after the row, because it takes the last inserted ID. */
export function prepareInsertLog(
  table: string,
  syncParams: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  rowId?: number,
): LogStatement {
  const hasRowId = rowId !== undefined;
  const jobNumber = values.get(jobColumnOf(table, syncParams) ?? '') ?? '';
  return {
    sql: `SELECT ? AS stable, ${hasRowId ? '?' : 'last_insert_rowid()'} AS sid, ? AS sfk, 'A' AS sstatus, '' AS sdata`,
    values: [table, ...(hasRowId ? [rowId] : []), jobNumber],
  };
}

/**
 * The entry must be written before the row itself, because only columns are logged whose new value differs from the
 * stored one. `enteredColumns` are logged in any case.
 */
export function prepareUpdateLog(
  table: string,
  syncParams: SyncParams,
  values: ReadonlyMap<string, SqlValue>,
  rowId: SqlValue,
  enteredColumns: readonly string[] = [],
): LogStatement {
  const jobColumn = jobColumnOf(table, syncParams);
  const newValues = [...values].filter(([column]) => column !== TIMESTAMP && !syncParams.ignore.includes(column));
  const isLogged = (column: string) => `old.${column} IS NOT ?${enteredColumns.includes(column) ? ' OR TRUE' : ''}`;
  // The values of a file aren't kept, because they contain a whole picture.
  const storedValue = (column: string) => (table === 'File' ? "''" : `json_quote(old.${column})`);
  // Each part is SQL for a member of a JSON object, such as "rcdesc":["Chair"], or NULL if the column isn't logged.
  const jsonMembers = newValues.map(
    ([column]) => `iif(${isLogged(column)}, '"${column}":[' || ${storedValue(column)} || ']', NULL)`,
  );
  if (values.has(TIMESTAMP)) jsonMembers.push(`'"${TIMESTAMP}":[]'`);
  return {
    // If no column has changed, only the timestamp is logged. An empty list would stand for all columns.
    sql: `WITH change AS MATERIALIZED (
        SELECT old.tableID AS sid, coalesce(?, ${jobColumn ? `old.${jobColumn}` : "''"}) AS sfk,
          '{' || concat_ws(',', ${['NULL', ...jsonMembers].join(', ')}) || '}' AS before
        FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id)
      SELECT ? AS stable, sid, sfk, 'M' AS sstatus,
        coalesce((SELECT group_concat(key) FROM json_each(before)), '${TIMESTAMP}') AS sdata, before FROM change`,
    values: [(jobColumn && values.get(jobColumn)) || null, ...newValues.map(([, value]) => value), rowId, table],
    hasPreviousValues: true,
  };
}

/**
 * For the first change of a row that was only stored on this device so far. The server gets the row as a new one. If
 * the server has got the same row from a colleague in the meantime, only the changed columns count.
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
 * Returns SQL for a JSON list of the values that the server may still have for a row that is deleted here. If the
 * server later sends any other value, a colleague has changed the row. The list has the server's values from before
 * each pending change of the row, and at the end the row itself.
 */
const createDeletedRowJson = (table: string, columns: readonly string[]): string => `json_insert(coalesce(
  (SELECT json_group_array(json(sbefore)) FROM Sync WHERE stable = '${table}' AND sid = CAST(id AS TEXT)
    AND sstatus = 'M' AND sbefore != ''), '[]'), '$[#]', json(${createRowJson(columns)}))`;

/**
 * The entry keeps the keys of the row, because nothing else will be left of it. If the row has no server key yet, the
 * server can recognise it by its client ID. If a colleague has changed the row without knowing of the deletion, the row
 * is restored with the values of `rememberedColumns`.
 */
export function prepareDeleteLog(
  table: string,
  syncParams: SyncParams,
  rowId: SqlValue,
  rememberedColumns: readonly string[] = [],
): LogStatement {
  const jobColumn = jobColumnOf(table, syncParams);
  const { pk: serverKeys, clientIdColumn, fk: parentColumn, status: statusColumn } = syncParams;
  const optionalKeys = [clientIdColumn, parentColumn].flatMap((column) => column ?? []);
  const keyColumns = new Set([...serverKeys.split(','), ...optionalKeys, statusColumn]);
  const jsonMembers = [...keyColumns].map((column) => `'${column}', old.${column}`);
  const hasPreviousValues = rememberedColumns.length > 0;
  const rememberedRow = hasPreviousValues
    ? `, iif(old.tableID IS NULL, '', ${createDeletedRowJson(table, rememberedColumns)}) AS before`
    : '';
  return {
    // A row that was only stored on this device isn't logged, because the server doesn't have it. The keys contain
    // `groupId`, like every row that is read from the database.
    sql: `SELECT ? AS stable, id AS sid, coalesce(${jobColumn ? `old.${jobColumn}` : "''"}, '') AS sfk, 'D' AS sstatus,
      iif(old.tableID IS NULL, '', json_object('groupId', '1', ${jsonMembers.join(', ')})) AS sdata
      ${rememberedRow}
      FROM (SELECT ? AS id) LEFT JOIN ${table} AS old ON old.tableID = id
      WHERE coalesce(old.${statusColumn}, '') != '${LOCAL_ONLY}'`,
    values: [table, rowId],
    hasPreviousValues,
  };
}

const IS_ENTERED = `coalesce(nullif(skinds, '') ->> ('$.' || cell.value), '')
  NOT IN ('${VALUE_ORIGINS.filledIn}', '${VALUE_ORIGINS.automatic}')`;

/** SQL condition for entries with a new row, a whole row, or at least one column that the user has entered. */
export const HAS_USER_INPUT = `(sstatus = 'A' OR sstatus = 'M' AND (sdata = '' OR EXISTS (
  SELECT 1 FROM json_each('["' || replace(sdata, ',', '","') || '"]') AS cell
  WHERE cell.value != '${TIMESTAMP}' AND ${IS_ENTERED})))`;

export const prepareLogWrite = ({ sql, values = [], hasPreviousValues, valueOrigins }: LogStatement): Statement => ({
  sql: `INSERT INTO Sync (${columnsOfEntry}${hasPreviousValues ? ', sbefore' : ''}, skinds) SELECT *, ? FROM (${sql})
    RETURNING tableID AS entry, ${IS_COUNTED} AS counted`,
  values: [valueOrigins ? JSON.stringify(valueOrigins) : '', ...values],
});

const ALL_COLUMNS_AUTOMATIC: ValueOrigins = { '*': VALUE_ORIGINS.automatic };

/** SQL condition for entries that only send a whole row again, because it was deleted on the server. */
export const IS_RESEND_ENTRY = `sstatus = 'M' AND sdata = '' AND skinds = '${JSON.stringify(ALL_COLUMNS_AUTOMATIC)}'`;

/**
 * Prepares entries that send whole rows again, because they were deleted on the server. The user's changes of these
 * rows have entries of their own. If a colleague has restored a row in the meantime, only these changes are sent.
 */
export function prepareResendStatement(table: string, condition: string, values: readonly SqlValue[]): Statement {
  const jobColumn = jobColumnOf(table, syncTables[table]!) ?? "''";
  const sql = `SELECT '${table}', tableID, ${jobColumn}, 'M', '' FROM ${table} WHERE ${condition}
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND ${IS_RESEND_ENTRY})`;
  return prepareLogWrite({ sql, values: [...values], valueOrigins: ALL_COLUMNS_AUTOMATIC });
}

export const prepareLogCopy = ({ stable, sid, sfk, sstatus, sdata, before = '' }: SqlRow): Statement => {
  const values = [stable, sid, sfk, sstatus, sdata, before] as SqlValue[];
  return prepareLogWrite({ sql: 'SELECT ?, ?, ?, ?, ?, ?', values, hasPreviousValues: true });
};

/**
 * SQL for the columns that were entered in a row that `prepareFirstUpdateLog` has logged. As for all new rows, `sdata`
 * is empty. But `sbefore` has a list of values for each of these columns.
 */
export const ENTERED_COLUMNS = "(SELECT group_concat(key) FROM json_each(sbefore) WHERE type = 'array')";

/**
 * New rows that a colleague may have created as well: the results of inventory checks, such as "found" (`Claimentity`),
 * and packing materials that the app has calculated from the inventory (`rcautocreate`).
 */
const MAY_BE_CREATED_TWICE = `(stable = 'Claimentity' AND sbefore != ''
  OR stable = 'Remcost' AND (SELECT rcautocreate FROM Remcost WHERE tableID = sid) = 'Y')`;

/**
 * Changes that the server has acknowledged stay in the table `Taken` until the next updates of their job have shown
 * that no colleague has overwritten them. Only changes that were really sent are copied there. Files are left out,
 * because they would be sent again with their whole contents.
 */
export const prepareAcknowledgedCopy = (changeIds: readonly SqlValue[], acknowledgedAt: string): Statement => ({
  // In `Taken`, `lastupdated` is the time of the acknowledgement.
  sql: `INSERT INTO Taken (stable, sid, sdata, sfk, skinds, sbefore, lastupdated)
    SELECT stable, sid, iif(stable = 'Claimentity' AND sstatus = 'A', ${ENTERED_COLUMNS}, sdata), sfk, skinds, sbefore, ?
    FROM Sync
    WHERE (sstatus = 'M' AND stable != 'File' AND sdata != '' OR sstatus = 'A' AND ${MAY_BE_CREATED_TWICE})
    AND lastupdated != '' AND tableID IN (SELECT value FROM json_each(?))`,
  values: [acknowledgedAt, JSON.stringify(changeIds)],
});

export const prepareLogDeletion = (changeIds: readonly SqlValue[]): Statement => ({
  sql: 'DELETE FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))',
  values: [JSON.stringify(changeIds)],
});

/** Uses the results of `prepareLogWrite`, which is faster than counting the whole change log again. */
export function addToPendingCount(db: Db, results: readonly SqlResult[]): void {
  const newCount = results.reduce((sum, { rows }) => sum + Number(rows[0]?.counted ?? 0), 0);
  if (newCount && db === getDb()) current.syncCount += newCount;
}

/** For statements that may remove entries from the change log. */
export async function runAndCountPending(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  const countStatement = { sql: `SELECT count(*) AS pending FROM Sync WHERE ${IS_COUNTED}` };
  const results = await runStatements(db, [...statements, countStatement]);
  if (db === getDb()) current.syncCount = Number(results.at(-1)?.rows[0]?.pending ?? 0);
  return results.slice(0, -1);
}
