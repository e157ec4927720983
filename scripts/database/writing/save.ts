import { http } from '#device/http';
import type { SqlValue, Statement } from '#device/sql/sql';
import { enqueueWrite } from '../files/accessQueue';
import { codesDb, type Db, dbOfTable, runStatements } from '../files/files';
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
import type { ValueOrigins } from './loggedChange';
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
  /** This row isn't added to the change log, so the office doesn't get it. */
  _bypass?: boolean;
  /**
   * The row was only stored on this device so far, and is now sent to the office as a new one. The change must contain
   * the number of its job.
   */
  _isNewForServer?: boolean;
  /**
   * Numbers that were counted up or down, and not typed. If a colleague has also counted, both counts are added up. A
   * typed number replaces the colleague's.
   */
  _countedColumns?: readonly Column<T>[];
  /**
   * Columns that the user has confirmed, although the value is the same. It then replaces what a colleague has entered.
   */
  _enteredColumns?: readonly Column<T>[];
  /** Columns that the app has filled in because they were empty. What a colleague has entered there replaces them. */
  _defaultedColumns?: readonly Column<T>[];
  /**
   * The app has written this change by itself, for example into all rows of a list. If a colleague has deleted the row,
   * the change doesn't restore it.
   */
  _isAutomatic?: boolean;
};

export type ChangeSet = { [T in TableName]?: SaveRow<T>[] };

export interface WriteOptions {
  /**
   * The user's database, by default that of the signed-in user. Codes and translations have a database of their own.
   */
  db?: Db;
  /** The changes aren't added to the change log, so the office doesn't get them. */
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
  return Number(result?.rows[0]?.seq) - count + 1;
}

/**
 * Returns the new values of a row, without empty keys. A form may have been opened before the office gave the row its
 * key. Then the form has an empty one, which must not replace the new key.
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
  _defaultedColumns?: readonly string[];
};

/** Returns the names as they are written in the table, because callers may use other upper and lower case. */
const normalizeColumns = (table: string, names: readonly string[]) => names.map((name) => columnOf(table, name));

/**
 * Returns how the changed columns got their values: written by the app ("unasked"), filled in because they were empty,
 * or counted up or down. Columns that the user has simply entered are left out. Returns undefined if there are no
 * others.
 */
function getValueOrigins(
  table: string,
  options: ChangeOptions,
  changedColumns: readonly string[],
): ValueOrigins | undefined {
  const { _countedColumns = [], _defaultedColumns = [], _isAutomatic } = options;
  const origins = [
    ...(_isAutomatic ? changedColumns : []).map((column) => [column, 'unasked']),
    ...normalizeColumns(table, _defaultedColumns).map((column) => [column, 'filled']),
    ...normalizeColumns(table, _countedColumns).map((column) => [column, 'counted']),
  ];
  return origins.length ? Object.fromEntries(origins) : undefined;
}

/** Prepares the statements that insert or update a row and add the change to the log. `reservedId` is for a new row. */
function prepareWrite(batch: RowBatch, row: BatchRow, options: ChangeOptions, reservedId?: number): LoggedWrite {
  const { _bypass, _isNewForServer, _enteredColumns = [] } = options;
  const { table } = batch;
  const syncParams = _bypass === true ? undefined : syncParamsOf(table);
  if (row.id === undefined) {
    const logStatement = syncParams && prepareInsertLog(table, syncParams, valuesByColumn(batch, row), reservedId);
    return { statement: prepareInsert(batch, row, reservedId), logStatement, isNew: true };
  }
  const values = getNewValues(batch, row);
  const prepareLog = _isNewForServer ? prepareFirstUpdateLog : prepareUpdateLog;
  return {
    statement: prepareUpdate(table, values, row.id),
    logStatement: syncParams && {
      ...prepareLog(table, syncParams, values, row.id, normalizeColumns(table, _enteredColumns)),
      valueOrigins: getValueOrigins(table, options, [...values.keys()]),
    },
    needsExistingRow: true,
  };
}

/** Copies the rows, because the caller may change them before it is their turn to be saved. */
const copyRows = (rows: readonly object[], timestamp?: object): object[] =>
  rows.map((row) => ({ ...row, ...timestamp }));

const listTables = (changeSet: ChangeSet, timestamp?: object) =>
  Object.entries(changeSet).flatMap(([table, rows]) =>
    rows?.length ? [{ table, rows: copyRows(rows, timestamp) }] : [],
  );

/**
 * Prepares the statements that write these rows and add the changes to the change log. With `bypass`, nothing is added
 * to the log. Rows without any values are left out. Each result also has the row ID, unless the row is new.
 */
async function prepareWrites(db: Db, table: string, savedRows: readonly object[], bypass: boolean) {
  const batch = createRowBatch(table, savedRows);
  const rows = batch.rows
    .map((row, index) => ({ row, options: (bypass ? { _bypass: true } : savedRows[index]) as ChangeOptions }))
    .filter(({ row }) => !isBlankRow(row));
  // The log of a new code is written before the code itself, because it is in another database.
  const needsReservedIds = db === codesDb && !bypass;
  const reservedCount = needsReservedIds ? rows.filter(({ row }) => row.id === undefined).length : 0;
  let nextId = reservedCount && (await reserveRowIds(db, table, reservedCount));
  return rows.map(({ row, options }) => ({
    ...prepareWrite(batch, row, options, reservedCount && row.id === undefined ? nextId++ : undefined),
    id: row.id,
  }));
}

const formatTimestamp = (time: number): string => `${new Date(time).toISOString().slice(0, 19)}Z`;

/** The office's time is only exact to a second. */
export const SECOND = 1000;

/**
 * Returns the time that a saved row gets in `lastupdated`. It is later than everything that the office has sent so far,
 * even if the clock of this device is slow, and later than `timestampForMerge`.
 */
export const timestampForSave = (): string =>
  formatTimestamp(Math.max(http.serverTime().getTime(), http.lastReplyTime() + 3 * SECOND));

/** Returns the office's time when it last replied, or the given number of milliseconds later. */
export const timestampOfLastReply = (later = 0): string =>
  formatTimestamp((http.lastReplyTime() || http.serverTime().getTime()) + later);

/**
 * Returns the time for a row that was merged with a reply. It says that the writer of the row has known the office's
 * version.
 */
export const timestampForMerge = (): string => timestampOfLastReply(2 * SECOND);

/** Saves rows of a table, and adds the changes to the change log. Returns the row IDs in the order of the rows. */
export async function save<T extends TableName>(
  table: T,
  rows: SaveRow<T> | readonly SaveRow<T>[],
  { db, bypass = false, extraStatements = [], dependentRows = {} }: SaveOptions = {},
): Promise<number[]> {
  const timestamp = { lastupdated: timestampForSave() };
  const savedRows = copyRows([rows].flat() as object[], timestamp);
  const dependentTables = listTables(dependentRows, timestamp);
  return enqueueWrite(db, async (userDb) => {
    const targetDb = dbOfTable(table, userDb);
    const prepareTable = (name: string, rowsOfTable: readonly object[]) =>
      prepareWrites(targetDb, name, rowsOfTable.map(updateNumbersInRow), bypass);
    const writes = await prepareTable(table, savedRows);
    const dependentWrites = await Promise.all(dependentTables.map((other) => prepareTable(other.table, other.rows)));
    const results = await writeLogged(
      targetDb,
      [...writes, ...dependentWrites.flat(), ...extraStatements.map((statement) => ({ statement }))],
      userDb,
    );
    return writes.map(({ id }, index) => Number(id ?? results[index]?.insertId));
  });
}

/** Saves rows of several tables without a new timestamp. Codes and translations are written into their own database. */
export async function saveAll(changeSet: ChangeSet, { db, bypass = false }: WriteOptions = {}): Promise<void> {
  const tables = listTables(changeSet);
  return enqueueWrite(db, async (userDb) => {
    const writesByTable = await Promise.all(
      tables.map(({ table, rows }) =>
        prepareWrites(dbOfTable(table, userDb), table, rows.map(updateNumbersInRow), bypass),
      ),
    );
    for (const targetDb of new Set([codesDb, userDb])) {
      const writes = tables.flatMap(
        ({ table }, index) => (dbOfTable(table, userDb) === targetDb && writesByTable[index]) || [],
      );
      await writeLogged(targetDb, writes, userDb);
    }
  });
}
