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

/** Columns left out stay as they are. Without a row id (or with -1) the row is new. */
export type SaveRow<T extends TableName> = { [K in Exclude<Column<T>, 'tableID'>]?: string | number | null } & {
  tableID?: number | string | null;
  /** Written as a new row although it carries a row id. */
  forceinsert?: boolean;
  /** This row leaves no trace in the change log, whatever the others do. */
  _bypass?: boolean;
  /** Stored without a trace so far: with this change, which must name its job, the office gets it as a new row. */
  _isNewForOffice?: boolean;
  /**
   * Figures that were counted up or down from what is stored: what colleagues have counted meanwhile adds up with them.
   * Any other figure stands as it was entered.
   */
  _countedColumns?: readonly Column<T>[];
  /** Cells that were entered, although they say what they said before: a colleague's change of them doesn't stand. */
  _enteredColumns?: readonly Column<T>[];
  /** Cells that nobody has entered, and that were filled from elsewhere: what a colleague has entered there stands. */
  _defaultedColumns?: readonly Column<T>[];
  /** The app writes this by itself, as into all rows of a list: one that a colleague has deleted doesn't come back for it. */
  _isAutomatic?: boolean;
};

export type ChangeSet = { [T in TableName]?: SaveRow<T>[] };

export interface WriteOptions {
  /** Whose data: the current database when left out. Codes and languages always lie in their own. */
  db?: Db;
  /** Leaves no trace in the change log: the office is not told. */
  bypass?: boolean;
}

export interface SaveOptions extends WriteOptions {
  /** Further statements for the same transaction; they leave no trace in the change log. */
  extraStatements?: readonly Statement[];
  /** Rows that follow from these, in the same database: all are stored, or none. */
  dependentRows?: ChangeSet;
}

/** Row ids for rows that must be named before they are written. */
async function reserve(db: Db, table: string, count: number): Promise<number> {
  const [result] = await runStatements(db, [
    { sql: 'UPDATE sqlite_sequence SET seq = seq + ? WHERE name = ? RETURNING seq', values: [count, table] },
  ]);
  return Number(result?.rows[0]?.seq) - count + 1;
}

/** A form that was opened before the office knew its row has no key for it: the key that came since must stay. */
function changedValues(sheet: RowBatch, row: BatchRow): Map<string, SqlValue> {
  const values = valuesByColumn(sheet, row);
  const keys = syncParamsOf(sheet.table)?.pk.split(',') ?? [];
  for (const key of keys) if (key !== 'rcinvent' && !values.get(key)) values.delete(key);
  return values;
}

type Telling = Pick<SaveRow<TableName>, '_bypass' | '_isNewForOffice' | '_isAutomatic'> & {
  _countedColumns?: readonly string[];
  _enteredColumns?: readonly string[];
  _defaultedColumns?: readonly string[];
};

const columnsIn = (table: string, names: readonly string[]) => names.map((name) => columnOf(table, name));

function kindsOf(table: string, telling: Telling, changes: readonly string[]): ValueOrigins | undefined {
  const { _countedColumns = [], _defaultedColumns = [], _isAutomatic } = telling;
  const kinds = [
    ...(_isAutomatic ? changes : []).map((column) => [column, 'unasked']),
    ...columnsIn(table, _defaultedColumns).map((column) => [column, 'filled']),
    ...columnsIn(table, _countedColumns).map((column) => [column, 'counted']),
  ];
  return kinds.length ? Object.fromEntries(kinds) : undefined;
}

function changeOf(sheet: RowBatch, row: BatchRow, telling: Telling, reserved?: number): LoggedWrite {
  const { _bypass, _isNewForOffice, _enteredColumns = [] } = telling;
  const { table } = sheet;
  const params = _bypass === true ? undefined : syncParamsOf(table);
  if (row.id === undefined) {
    const log = params && prepareInsertLog(table, params, valuesByColumn(sheet, row), reserved);
    return { statement: prepareInsert(sheet, row, reserved), logStatement: log, isNew: true };
  }
  const values = changedValues(sheet, row);
  const logOf = _isNewForOffice ? prepareFirstUpdateLog : prepareUpdateLog;
  return {
    statement: prepareUpdate(table, values, row.id),
    logStatement: params && {
      ...logOf(table, params, values, row.id, columnsIn(table, _enteredColumns)),
      origins: kindsOf(table, telling, [...values.keys()]),
    },
    needsExistingRow: true,
  };
}

/** Copies, for the caller may change his rows while they wait for their turn. */
const asOfNow = (rows: readonly object[], stamp?: object): object[] => rows.map((row) => ({ ...row, ...stamp }));

const tablesOf = (set: ChangeSet, stamp?: object) =>
  Object.entries(set).flatMap(([table, rows]) => (rows?.length ? [{ table, rows: asOfNow(rows, stamp) }] : []));

/** The change of each row that has something to write, and its row id unless it is new. */
async function changesOf(db: Db, table: string, given: readonly object[], bypass: boolean) {
  const sheet = createRowBatch(table, given);
  const rows = sheet.rows
    .map((row, i) => ({ row, telling: (bypass ? { _bypass: true } : given[i]) as Telling }))
    .filter(({ row }) => !isBlankRow(row));
  const count = db === codesDb && !bypass ? rows.filter(({ row }) => row.id === undefined).length : 0;
  let next = count && (await reserve(db, table, count));
  return rows.map(({ row, telling }) => ({
    ...changeOf(sheet, row, telling, count && row.id === undefined ? next++ : undefined),
    id: row.id,
  }));
}

const stampOf = (time: number): string => `${new Date(time).toISOString().slice(0, 19)}Z`;

/** The office tells its time in whole seconds. */
export const SECOND = 1000;

/**
 * What `lastupdated` says of a row that is saved now: whatever is done here comes after all that the office has told, and after
 * what is merged with that, however slow the phone's own clock may be.
 */
export const timestampForSave = (): string =>
  stampOf(Math.max(http.serverTime().getTime(), http.lastReplyTime() + 3 * SECOND));

/** The office's time when this phone last heard of it, or so many milliseconds later. */
export const timestampOfLastReply = (later = 0): string =>
  stampOf((http.lastReplyTime() || http.serverTime().getTime()) + later);

/** Of a row that is merged with what the office tells: its writer knows of that. */
export const timestampForMerge = (): string => timestampOfLastReply(2 * SECOND);

/** Answers the row ids of the saved rows, in their order. */
export async function save<T extends TableName>(
  table: T,
  rows: SaveRow<T> | readonly SaveRow<T>[],
  { db, bypass = false, extraStatements = [], dependentRows = {} }: SaveOptions = {},
): Promise<number[]> {
  const stamp = { lastupdated: timestampForSave() };
  const [given, others] = [asOfNow([rows].flat() as object[], stamp), tablesOf(dependentRows, stamp)];
  return enqueueWrite(db, async (user) => {
    const target = dbOfTable(table, user);
    const read = (name: string, rows: readonly object[]) =>
      changesOf(target, name, rows.map(updateNumbersInRow), bypass);
    const changes = await read(table, given);
    const further = await Promise.all(others.map((other) => read(other.table, other.rows)));
    const written = await writeLogged(
      target,
      [...changes, ...further.flat(), ...extraStatements.map((statement) => ({ statement }))],
      user,
    );
    return changes.map(({ id }, i) => Number(id ?? written[i]?.insertId));
  });
}

/** Saves rows of several tables as they are: codes and languages into their own database, the rest into `db`. */
export async function saveAll(set: ChangeSet, { db, bypass = false }: WriteOptions = {}): Promise<void> {
  const given = tablesOf(set);
  return enqueueWrite(db, async (user) => {
    const changes = await Promise.all(
      given.map(({ table, rows }) => changesOf(dbOfTable(table, user), table, rows.map(updateNumbersInRow), bypass)),
    );
    for (const to of new Set([codesDb, user])) {
      await writeLogged(
        to,
        given.flatMap(({ table }, i) => (dbOfTable(table, user) === to && changes[i]) || []),
        user,
      );
    }
  });
}
