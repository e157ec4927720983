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
 * Columns that are left out keep their values. Without a row ID, or with -1, the row is new. The names with an
 * underscore aren't columns: they say what kind of change this is, so that it can be merged with the changes of
 * colleagues.
 */
export type SaveRow<T extends TableName> = { [K in Exclude<Column<T>, 'tableID'>]?: string | number | null } & {
  tableID?: number | string | null;
  /** The row is inserted, although it has a row ID. */
  forceinsert?: boolean;
  /** This row isn't added to the change log, so it isn't sent to the server. */
  _bypass?: boolean;
  /** The row was only stored on this device so far, and is now sent to the server as a new one. */
  _isNewForServer?: boolean;
  /**
   * Numbers that were incremented or decremented, and not typed. If a colleague has incremented them as well, both
   * increments are added. A typed number replaces the colleague's.
   */
  _countedColumns?: readonly Column<T>[];
  /** Columns that the user has confirmed with the same value. This value replaces what a colleague has entered. */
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
  /** By default, the database of the signed-in user. Reference data and translations have a database of their own. */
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

/** Returns the first of the reserved IDs. */
async function reserveRowIds(db: Db, table: string, count: number): Promise<number> {
  const [result] = await runStatements(db, [
    { sql: 'UPDATE sqlite_sequence SET seq = seq + ? WHERE name = ? RETURNING seq', values: [count, table] },
  ]);
  const lastReservedId = Number(result?.rows[0]?.seq);
  return lastReservedId - count + 1;
}

/**
 * If the user has opened a form before the server gave the row its key, the form still has an empty key, which must not
 * overwrite the new one. Only `rcinvent` may become empty, because this device sets this part of the key.
 */
function getNewValues(batch: RowBatch, row: BatchRow): Map<string, SqlValue> {
  const values = valuesByColumn(batch, row);
  const keyColumns = syncParamsOf(batch.table)?.pk.split(',') ?? [];
  for (const column of keyColumns) if (column !== 'rcinvent' && !values.get(column)) values.delete(column);
  return values;
}

type ChangeOptions = Pick<SaveRow<TableName>, '_bypass' | '_isNewForServer' | '_isAutomatic'> & {
  _countedColumns?: readonly string[];
  _enteredColumns?: readonly string[];
  _fallbackColumns?: readonly string[];
};

/** Callers may use other capitals than the table. */
const normalizeColumns = (table: string, names: readonly string[]) => names.map((name) => columnOf(table, name));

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

function prepareWrite(batch: RowBatch, row: BatchRow, options: ChangeOptions, reservedId?: number): LoggedWrite {
  const { _bypass, _isNewForServer, _enteredColumns = [] } = options;
  const { table } = batch;
  const syncParams = _bypass === true ? undefined : syncParamsOf(table);
  const { id: rowId } = row;
  const isNewRow = rowId === undefined;
  if (isNewRow) {
    const logStatement = syncParams && prepareInsertLog(table, syncParams, valuesByColumn(batch, row), reservedId);
    return { statement: prepareInsert(batch, row, reservedId), logStatement, isNew: true };
  }
  const values = getNewValues(batch, row);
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

/** The caller may change the rows before it is their turn to be saved. */
const copyRows = (rows: readonly object[], timestamp?: object): object[] =>
  rows.map((row) => ({ ...row, ...timestamp }));

const listTables = (changeSet: ChangeSet, timestamp?: object) =>
  Object.entries(changeSet).flatMap(([table, rows]) =>
    rows?.length ? [{ table, rows: copyRows(rows, timestamp) }] : [],
  );

async function prepareWrites(db: Db, table: string, savedRows: readonly object[], skipChangeLog: boolean) {
  const batch = createRowBatch(table, savedRows);
  // A saved row also contains the options for its change, such as `_isAutomatic`.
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
 * This timestamp (`lastupdated`) is later than everything that the server has sent so far, even if the clock of this
 * device is slow, and later than `timestampForMerge`.
 */
export const timestampForSave = (): string =>
  formatTimestamp(Math.max(http.serverTime().getTime(), http.lastReplyTime() + 3 * SECOND));

/** By the server's clock. The `offset` is in milliseconds. */
export const timestampOfLastReply = (offset = 0): string =>
  formatTimestamp((http.lastReplyTime() || http.serverTime().getTime()) + offset);

/**
 * If the timestamp of a row is more than a second later than a change, phones assume that whoever wrote the row had
 * already received the change. So a merged row is 2 seconds later than the server's reply. Otherwise, the row would be
 * mistaken for an accidental overwrite.
 */
export const timestampForMerge = (): string => timestampOfLastReply(2 * SECOND);

/** Either all rows are saved, or none. Returns the row IDs in the order of the rows. */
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
    // The server may have replaced the temporary number of a job while the rows were waiting.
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
 * Unlike `save`, this keeps the timestamps of the rows. Reference data and translations are stored in a transaction of
 * their own.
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
