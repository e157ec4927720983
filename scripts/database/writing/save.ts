import { http } from '#device/http';
import type { SqlValue, Statement } from '#device/sql/sql';
import { enqueueWrite } from '../files/accessQueue';
import { type Db, dbOfTable, runStatements, sharedDb } from '../files/files';
import {
  type BatchRow,
  createRowBatch,
  isBlankRow,
  prepareInsert,
  prepareUpdate,
  type RowBatch,
  valuesByColumn,
} from '../files/rowBatch';
import { columnOf } from '../map/columns';
import { updateNumbersInRow } from '../reading/jobNumbers';
import type { Column } from '../reading/query';
import type { TableName } from '../rows';
import { prepareFirstUpdateLog, prepareInsertLog, prepareUpdateLog, syncParamsOf } from './changeLog';
import { VALUE_ORIGINS, type ValueOrigins } from './loggedChange';
import { type LoggedWrite, writeLogged } from './write';

/**
 * A row that is saved. Columns that are left out keep their values. Without a row ID, or with -1, the row is new. The
 * names with an underscore aren't columns: they say what kind of change this is, so that it can be merged with the
 * changes of colleagues.
 */
export type SaveRow<T extends TableName> = { [K in Exclude<Column<T>, 'tableID'>]?: string | number | null } & {
  tableID?: number | string | null;
  /** The row is inserted, although it has a row ID. */
  forceinsert?: boolean;
  /** This row isn't added to the change log, so it isn't sent to the server. */
  _bypass?: boolean;
  /**
   * The row was only stored on this device so far, and is now sent to the server as a new one. The change must contain
   * the number of the job.
   */
  _isNewForServer?: boolean;
  /**
   * Numbers that were incremented or decremented, and not typed. If a colleague has incremented them as well, both
   * increments are added. A typed number replaces the colleague's.
   */
  _countedColumns?: readonly Column<T>[];
  /**
   * Columns that the user has confirmed, although the value is the same. It then replaces what a colleague has entered.
   */
  _enteredColumns?: readonly Column<T>[];
  /**
   * Columns whose new value is only a fallback, for example because the app has filled it in. If a colleague has
   * entered a value there, the colleague's value is kept.
   */
  _fallbackColumns?: readonly Column<T>[];
  /**
   * The app has written this change by itself, for example into all rows of a list. If a colleague has deleted the row,
   * the change doesn't restore it.
   */
  _isAutomatic?: boolean;
};

export type ChangeSet = { [T in TableName]?: SaveRow<T>[] };

export interface WriteOptions {
  /**
   * The user's database, by default that of the signed-in user. Reference data and translations have a database of
   * their own.
   */
  db?: Db;
  /** The changes aren't added to the change log, so they aren't sent to the server. */
  bypass?: boolean;
}

export interface SaveOptions extends WriteOptions {
  /** Other statements that run in the same transaction. They aren't added to the change log. */
  extraStatements?: readonly Statement[];
  /** Rows of the same database that have to change together with these. Either all of them are stored, or none. */
  dependentRows?: ChangeSet;
}

/**
 * Reserves row IDs for new rows, and returns the first one. Needed if the ID must be known before the row is inserted.
 */
async function reserveRowIds(db: Db, table: string, count: number): Promise<number> {
  const [result] = await runStatements(db, [
    { sql: 'UPDATE sqlite_sequence SET seq = seq + ? WHERE name = ? RETURNING seq', values: [count, table] },
  ]);
  const lastReservedId = Number(result?.rows[0]?.seq);
  return lastReservedId - count + 1;
}

/**
 * Returns the new values of a row that already exists, without empty server keys. If the user has opened a form before
 * the server gave the row its key, the form still has an empty key, which must not overwrite the new one.
 */
function getNewValues(batch: RowBatch, row: BatchRow): Map<string, SqlValue> {
  const values = valuesByColumn(batch, row);
  const keyColumns = syncParamsOf(batch.table)?.pk.split(',') ?? [];
  for (const column of keyColumns) if (column !== 'rcinvent' && !values.get(column)) values.delete(column);
  return values;
}

/** What a saved row says about its change, besides the new values. */
type ChangeOptions = Pick<SaveRow<TableName>, '_bypass' | '_isNewForServer' | '_isAutomatic'> & {
  _countedColumns?: readonly string[];
  _enteredColumns?: readonly string[];
  _fallbackColumns?: readonly string[];
};

/** Returns the names as they are written in the table, because callers may use other upper and lower case. */
const normalizeColumns = (table: string, names: readonly string[]) => names.map((name) => columnOf(table, name));

/**
 * Returns how the changed columns got their values: the app has written them by itself (`_isAutomatic`) or as a
 * fallback (`_fallbackColumns`), or the user has incremented the number (`_countedColumns`). Columns that the user has
 * simply entered are left out. Returns undefined if there are no others.
 */
function getValueOrigins(
  table: string,
  options: ChangeOptions,
  changedColumns: readonly string[],
): ValueOrigins | undefined {
  const { _countedColumns = [], _fallbackColumns = [], _isAutomatic } = options;
  const origins = [
    ...(_isAutomatic ? changedColumns : []).map((column) => [column, VALUE_ORIGINS.automatic]),
    ...normalizeColumns(table, _fallbackColumns).map((column) => [column, VALUE_ORIGINS.filledIn]),
    ...normalizeColumns(table, _countedColumns).map((column) => [column, VALUE_ORIGINS.incremented]),
  ];
  return origins.length ? Object.fromEntries(origins) : undefined;
}

/**
 * Prepares the statement that inserts or updates a row, and the one that adds the change to the change log, so that it
 * is sent to the server. `reservedId` is the row ID for a new row, if it has to be known before the row is inserted.
 */
function prepareWrite(batch: RowBatch, row: BatchRow, options: ChangeOptions, reservedId?: number): LoggedWrite {
  const { _bypass, _isNewForServer, _enteredColumns = [] } = options;
  const { table } = batch;
  // With `_bypass`, the change isn't added to the change log.
  const syncParams = _bypass === true ? undefined : syncParamsOf(table);
  const { id: rowId } = row;
  const isNewRow = rowId === undefined;
  if (isNewRow) {
    const logStatement = syncParams && prepareInsertLog(table, syncParams, valuesByColumn(batch, row), reservedId);
    return { statement: prepareInsert(batch, row, reservedId), logStatement, isNew: true };
  }
  const values = getNewValues(batch, row);
  // A row that was only stored on this device so far is logged as a new one, because the server doesn't have it.
  const prepareLog = _isNewForServer ? prepareFirstUpdateLog : prepareUpdateLog;
  return {
    statement: prepareUpdate(table, values, rowId),
    logStatement: syncParams && {
      ...prepareLog(table, syncParams, values, rowId, normalizeColumns(table, _enteredColumns)),
      valueOrigins: getValueOrigins(table, options, [...values.keys()]),
    },
    needsExistingRow: true,
  };
}

/**
 * Copies the rows, because the caller may change them before it is their turn to be saved. Adds `timestamp` to each
 * row, which is an object such as `{ lastupdated: '2026-03-01T08:00:00Z' }`.
 */
const copyRows = (rows: readonly object[], timestamp?: object): object[] =>
  rows.map((row) => ({ ...row, ...timestamp }));

const listTables = (changeSet: ChangeSet, timestamp?: object) =>
  Object.entries(changeSet).flatMap(([table, rows]) =>
    rows?.length ? [{ table, rows: copyRows(rows, timestamp) }] : [],
  );

/**
 * Prepares the statements that write these rows and add the changes to the change log. With `skipChangeLog`, nothing
 * is added to the log. Rows without any values are left out. Each result also has the row ID, unless the row is new.
 */
async function prepareWrites(db: Db, table: string, savedRows: readonly object[], skipChangeLog: boolean) {
  const batch = createRowBatch(table, savedRows);
  // A saved row also contains the options for its change, such as `_isAutomatic`. `_bypass` skips the change log.
  const rows = batch.rows
    .map((row, index) => ({ row, options: (skipChangeLog ? { _bypass: true } : savedRows[index]) as ChangeOptions }))
    .filter(({ row }) => !isBlankRow(row));
  // Reference data is stored in another database, and only after the change log was written. So the IDs of its new rows
  // must be known before these are inserted.
  const needsReservedIds = db === sharedDb && !skipChangeLog;
  const reservedCount = needsReservedIds ? rows.filter(({ row }) => row.id === undefined).length : 0;
  let nextId = reservedCount && (await reserveRowIds(db, table, reservedCount));
  return rows.map(({ row, options }) => ({
    ...prepareWrite(batch, row, options, reservedCount && row.id === undefined ? nextId++ : undefined),
    id: row.id,
  }));
}

const formatTimestamp = (time: number): string => `${new Date(time).toISOString().slice(0, 19)}Z`;

/** The server's time is only exact to a second. */
export const SECOND = 1000;

/**
 * Returns the timestamp (`lastupdated`) for a row that the user saves. It is later than everything that the server has
 * sent so far, even if the clock of this device is slow, and later than `timestampForMerge`.
 */
export const timestampForSave = (): string =>
  formatTimestamp(Math.max(http.serverTime().getTime(), http.lastReplyTime() + 3 * SECOND));

/** Returns the server's time when it last replied, plus the `offset` in milliseconds. */
export const timestampOfLastReply = (offset = 0): string =>
  formatTimestamp((http.lastReplyTime() || http.serverTime().getTime()) + offset);

/**
 * Returns the timestamp (`lastupdated`) for a row that was merged with a reply of the server. It is 2 seconds later
 * than the reply. Phones compare timestamps: if a row is more than a second later than a change, they assume that
 * whoever wrote the row had already received the change. So the merged row isn't mistaken for an accidental overwrite.
 */
export const timestampForMerge = (): string => timestampOfLastReply(2 * SECOND);

/**
 * Saves rows of a table, and adds the changes to the change log, so that they are sent to the server. Either all rows
 * are saved, or none. Returns the row IDs in the order of the rows.
 */
export async function save<T extends TableName>(
  table: T,
  rows: SaveRow<T> | readonly SaveRow<T>[],
  { db, bypass: skipChangeLog = false, extraStatements = [], dependentRows = {} }: SaveOptions = {},
): Promise<number[]> {
  const timestamp = { lastupdated: timestampForSave() };
  const savedRows = copyRows([rows].flat() as object[], timestamp);
  const dependentTables = listTables(dependentRows, timestamp);
  return enqueueWrite(db, async (userDb) => {
    const targetDb = dbOfTable(table, userDb);
    // The server may have replaced the temporary number of a job while the rows were waiting, so update it in them.
    const prepareTable = (name: string, rowsOfTable: readonly object[]) =>
      prepareWrites(targetDb, name, rowsOfTable.map(updateNumbersInRow), skipChangeLog);
    const writes = await prepareTable(table, savedRows);
    const dependentWrites = await Promise.all(dependentTables.map((other) => prepareTable(other.table, other.rows)));
    const extraWrites = extraStatements.map((statement) => ({ statement }));
    const results = await writeLogged(targetDb, [...writes, ...dependentWrites.flat(), ...extraWrites], userDb);
    return writes.map(({ id }, index) => Number(id ?? results[index]?.insertId));
  });
}

/**
 * Saves rows of several tables, and adds the changes to the change log. Unlike `save`, it keeps the timestamps of the
 * rows. Reference data and translations are written into their own database.
 */
export async function saveAll(
  changeSet: ChangeSet,
  { db, bypass: skipChangeLog = false }: WriteOptions = {},
): Promise<void> {
  const tables = listTables(changeSet);
  return enqueueWrite(db, async (userDb) => {
    const writesByTable = await Promise.all(
      tables.map(({ table, rows }) =>
        prepareWrites(dbOfTable(table, userDb), table, rows.map(updateNumbersInRow), skipChangeLog),
      ),
    );
    for (const targetDb of new Set([sharedDb, userDb])) {
      const writes = tables.flatMap(
        ({ table }, index) => (dbOfTable(table, userDb) === targetDb && writesByTable[index]) || [],
      );
      await writeLogged(targetDb, writes, userDb);
    }
  });
}
