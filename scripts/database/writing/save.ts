import type { SqlValue, Statement } from '#device/sql/sql';
import { codes, type Db, getDb, homeOf, run } from '../files/files';
import { admit } from '../files/gate';
import { insert, isEmpty, type Sheet, type SheetRow, sheetOf, update, valuesOf } from '../files/sheet';
import { underPresentNumber } from '../reading/jobNumbers';
import type { Column } from '../reading/query';
import type { TableName } from '../rows';
import { added, changed, paramsOf } from './changeLog';
import { type Change, writeAll } from './write';

/** Columns left out stay as they are. Without a row id (or with -1) the row is new. */
export type SaveRow<T extends TableName> = { [K in Exclude<Column<T>, 'tableID'>]?: string | number | null } & {
  tableID?: number | string | null;
  /** Written as a new row although it carries a row id. */
  forceinsert?: boolean;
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
  also?: readonly Statement[];
}

/** Row ids for rows that must be named before they are written. */
async function reserve(db: Db, table: string, count: number): Promise<number> {
  const [result] = await run(db, [
    { sql: 'UPDATE sqlite_sequence SET seq = seq + ? WHERE name = ? RETURNING seq', values: [count, table] },
  ]);
  return Number(result?.rows[0]?.seq) - count + 1;
}

/** A form that was opened before the office knew its row has no key for it: the key that came since must stay. */
function changedValues(sheet: Sheet, row: SheetRow): Map<string, SqlValue> {
  const values = valuesOf(sheet, row);
  const keys = paramsOf(sheet.table)?.pk.split(',') ?? [];
  for (const key of keys) if (key !== 'rcinvent' && !values.get(key)) values.delete(key);
  return values;
}

function changeOf(sheet: Sheet, row: SheetRow, bypass: boolean, reserved?: number): Change {
  const { table } = sheet;
  const params = bypass ? undefined : paramsOf(table);
  if (row.id === undefined) {
    const log = params && added(table, params, valuesOf(sheet, row), reserved);
    return { write: insert(sheet, row, reserved), log, isNew: true };
  }
  const values = changedValues(sheet, row);
  return {
    write: update(table, values, row.id),
    log: params && changed(table, params, values, row.id),
    mustFind: true,
  };
}

async function changesOf(db: Db, sheet: Sheet, bypass: boolean): Promise<Change[]> {
  const rows = sheet.rows.filter((row) => !isEmpty(row));
  const count = rows.filter(({ id }) => id === undefined).length;
  if (db !== codes || bypass || !count) return rows.map((row) => changeOf(sheet, row, bypass));
  let next = await reserve(db, sheet.table, count);
  return rows.map((row) => changeOf(sheet, row, bypass, row.id === undefined ? next++ : undefined));
}

const now = (): string => `${new Date().toISOString().slice(0, 19)}Z`;

/** Answers the row ids of the saved rows, in their order. */
export async function save<T extends TableName>(
  table: T,
  rows: SaveRow<T> | readonly SaveRow<T>[],
  { db, bypass = false, also = [] }: SaveOptions = {},
): Promise<number[]> {
  await admit();
  const lastupdated = now();
  const sheet = sheetOf(
    table,
    [rows].flat().map((row) => Object.assign({}, underPresentNumber(row as object), { lastupdated })),
  );
  const target = homeOf(table, db);
  const changes = await changesOf(target, sheet, bypass);
  const written = await writeAll(target, [...changes, ...also.map((write) => ({ write }))]);
  const results = written.slice(0, changes.length);
  return sheet.rows.filter((row) => !isEmpty(row)).map(({ id }, i) => Number(id ?? results[i]?.insertId));
}

const sheetsOf = (set: ChangeSet): Sheet[] =>
  Object.entries(set)
    .filter(([, rows]) => rows?.length)
    .map(([table, rows]) => sheetOf(table, rows));

/** Saves rows of several tables as they are: codes and languages into their own database, the rest into `db`. */
export async function saveAll(set: ChangeSet, { db, bypass = false }: WriteOptions = {}): Promise<void> {
  await admit();
  const sheets = sheetsOf(set);
  const target = db ?? getDb();
  for (const to of [codes, target]) {
    const own = sheets.filter(({ table }) => homeOf(table, target) === to);
    const changes = await Promise.all(own.map((sheet) => changesOf(to, sheet, bypass)));
    await writeAll(to, changes.flat());
  }
}
