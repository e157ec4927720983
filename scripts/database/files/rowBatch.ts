import type { SqlValue, Statement } from '#device/sql/sql';
import { columnsOf } from '../map/columns';

/**
 * All rows of a batch have the same columns. So thousands of rows can be inserted with the same SQL, which the database
 * only has to parse once.
 */
export interface RowBatch {
  table: string;
  columns: readonly string[];
  rows: readonly BatchRow[];
  /** The columns that have a value in any new row. The others are empty by default, so they needn't be inserted. */
  insertedColumnIndexes: readonly number[];
}

export interface BatchRow {
  /** Is missing if the row is new. */
  id?: SqlValue;
  /** In the order of the columns. A value is undefined if the row doesn't have the column. */
  values: readonly (SqlValue | undefined)[];
}

/** Null becomes an empty text, because in SQL a comparison with null is never true. */
function toStoredText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value === null) return '';
  if (typeof value !== 'object') return String(value);
  const xmlContent = (value as Record<string, unknown>)['#text'];
  return xmlContent === undefined ? JSON.stringify(value) : String(xmlContent);
}

const isBlank = (value: SqlValue | undefined): boolean => value === undefined || value === '';

/** Callers may pass 0 or -1 as the ID of a new row. */
const isIdOfNewRow = (id: unknown): boolean => !id || Number(id) === -1;

/** Leaves out properties that aren't columns of the table. The capitals of their names don't matter. */
export function createRowBatch(table: string, rows: readonly object[]): RowBatch {
  const tableColumns = columnsOf(table);
  const columns: string[] = [];
  const columnIndexes = new Map<string, number | undefined>();
  const findOrAddColumn = (property: string): number | undefined => {
    const column = tableColumns.get(property.toLowerCase());
    if (!column) return undefined;
    if (!columns.includes(column)) columns.push(column);
    return columns.indexOf(column);
  };
  const batchRows = rows.map((row): BatchRow => {
    const values: (SqlValue | undefined)[] = [];
    let id: SqlValue | undefined;
    for (const [property, value] of Object.entries(row)) {
      if (!columnIndexes.has(property)) columnIndexes.set(property, findOrAddColumn(property));
      const index = columnIndexes.get(property);
      if (index !== undefined) values[index] = value === undefined ? undefined : toStoredText(value);
      else if (property.toLowerCase() === 'tableid' && !isIdOfNewRow(value)) id = value as SqlValue;
    }
    const mustBeNew = table === 'Sync' || (row as { forceinsert?: unknown }).forceinsert === true;
    return mustBeNew ? { values } : { id, values };
  });
  const newRows = batchRows.filter(({ id }) => id === undefined);
  const insertedColumnIndexes = [...columns.keys()].filter((index) =>
    newRows.some(({ values }) => !isBlank(values[index])),
  );
  return { table, columns, rows: batchRows, insertedColumnIndexes };
}

export const isBlankRow = ({ values }: BatchRow): boolean => values.every((value) => value === undefined);

export function valuesByColumn({ columns }: RowBatch, { values }: BatchRow): Map<string, SqlValue> {
  const rowValues = new Map<string, SqlValue>();
  for (const [index, value] of values.entries())
    if (value !== undefined) rowValues.set(columns[index] as string, value);
  return rowValues;
}

export function prepareInsert(
  { table, columns, insertedColumnIndexes }: RowBatch,
  { values }: BatchRow,
  id?: number,
): Statement {
  const columnNames = insertedColumnIndexes.map((index) => columns[index]);
  const insertedValues = insertedColumnIndexes.map((index) => values[index] ?? '');
  if (id !== undefined) {
    columnNames.push('tableID');
    insertedValues.push(id);
  }
  if (!columnNames.length) return { sql: `INSERT INTO ${table} DEFAULT VALUES` };
  return {
    sql: `INSERT INTO ${table} (${columnNames.join(', ')}) VALUES (${columnNames.map(() => '?').join(', ')})`,
    values: insertedValues,
  };
}

export function prepareInsertsWithIds(table: string, rows: readonly object[], ids: readonly number[]): Statement[] {
  const batch = createRowBatch(
    table,
    rows.map((row) => ({ ...row, forceinsert: true })),
  );
  return batch.rows.map((row, index) => prepareInsert(batch, row, ids[index]));
}

/** Without values, the statement changes nothing, but its result still tells whether the row exists. */
export const prepareUpdate = (table: string, values: ReadonlyMap<string, SqlValue>, id: SqlValue): Statement => ({
  sql: `UPDATE ${table} SET ${[...values.keys()].map((column) => `${column} = ?`).join(', ') || 'tableID = tableID'} WHERE tableID = ?`,
  values: [...values.values(), id],
});
