import type { SqlValue, Statement } from '#device/sql/sql';
import { columnsOf } from '../map/columns';

/** Rows of one table, laid out under shared columns: thousands of inserts then share one prepared statement. */
export interface RowBatch {
  table: string;
  columns: readonly string[];
  rows: readonly BatchRow[];
  /** Places of the columns that some new row fills: most columns of most rows are blank, as they are by default. */
  filled: readonly number[];
}

export interface BatchRow {
  /** Absent for a new row. */
  id?: SqlValue;
  /** By the place of the column; a hole where the row says nothing. */
  values: readonly (SqlValue | undefined)[];
}

/** Nothing is the empty text: a comparison with a null would hold neither way, and the row be found by nobody. */
function textOf(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value === null) return '';
  if (typeof value !== 'object') return String(value);
  const text = (value as Record<string, unknown>)['#text'];
  return text === undefined ? JSON.stringify(value) : String(text);
}

const isBlank = (value: SqlValue | undefined): boolean => value === undefined || value === '';

const isNew = (id: unknown): boolean => !id || Number(id) === -1;

/** Keys are columns whatever their case; what is no column of the table is left out. */
export function createRowBatch(table: string, rows: readonly object[]): RowBatch {
  const known = columnsOf(table);
  const columns: string[] = [];
  const places = new Map<string, number | undefined>();
  const placeOf = (key: string): number | undefined => {
    const column = known.get(key.toLowerCase());
    if (!column) return undefined;
    const place = columns.indexOf(column);
    return place < 0 ? columns.push(column) - 1 : place;
  };
  const laidOut = rows.map((row): BatchRow => {
    const values: (SqlValue | undefined)[] = [];
    let id: SqlValue | undefined;
    for (const [key, value] of Object.entries(row)) {
      if (!places.has(key)) places.set(key, placeOf(key));
      const place = places.get(key);
      if (place !== undefined) values[place] = value === undefined ? undefined : textOf(value);
      else if (key.toLowerCase() === 'tableid' && !isNew(value)) id = value as SqlValue;
    }
    const mustBeNew = table === 'Sync' || (row as { forceinsert?: unknown }).forceinsert === true;
    return mustBeNew ? { values } : { id, values };
  });
  const added = laidOut.filter(({ id }) => id === undefined);
  const filled = [...columns.keys()].filter((place) => added.some(({ values }) => !isBlank(values[place])));
  return { table, columns, rows: laidOut, filled };
}

export const isBlankRow = ({ values }: BatchRow): boolean => values.every((value) => value === undefined);

export function valuesByColumn({ columns }: RowBatch, { values }: BatchRow): Map<string, SqlValue> {
  const given = new Map<string, SqlValue>();
  for (const [place, value] of values.entries()) if (value !== undefined) given.set(columns[place] as string, value);
  return given;
}

/** `id` only where it had to be known beforehand. */
export function prepareInsert({ table, columns, filled }: RowBatch, { values }: BatchRow, id?: number): Statement {
  const names = filled.map((place) => columns[place]);
  const all = filled.map((place) => (values[place] === undefined ? '' : (values[place] as SqlValue)));
  if (id !== undefined) {
    names.push('tableID');
    all.push(id);
  }
  if (!names.length) return { sql: `INSERT INTO ${table} DEFAULT VALUES` };
  return { sql: `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`, values: all };
}

/** Writes rows as new ones, each under the row id that stands in its place. */
export function prepareInsertsWithIds(table: string, rows: readonly object[], ids: readonly number[]): Statement[] {
  const sheet = createRowBatch(
    table,
    rows.map((row) => ({ ...row, forceinsert: true })),
  );
  return sheet.rows.map((row, i) => prepareInsert(sheet, row, ids[i]));
}

export const prepareUpdate = (table: string, values: ReadonlyMap<string, SqlValue>, id: SqlValue): Statement => ({
  sql: `UPDATE ${table} SET ${[...values.keys()].map((column) => `${column} = ?`).join(', ') || 'tableID = tableID'} WHERE tableID = ?`,
  values: [...values.values(), id],
});
