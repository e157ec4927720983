import type { SqlValue, Statement } from '#device/sql/sql';
import { columnsOf } from '../map/columns';

/**
 * Rows of one table that are written together. All of them have the same list of columns. So thousands of rows can be
 * inserted with the same SQL, which the database only has to parse once.
 */
export interface RowBatch {
  table: string;
  columns: readonly string[];
  rows: readonly BatchRow[];
  /**
   * The indexes of the columns that have a value in any of the new rows. The others don't have to be inserted, because
   * columns are empty by default.
   */
  insertedColumnIndexes: readonly number[];
}

export interface BatchRow {
  /** The row ID. Is missing if the row is new. */
  id?: SqlValue;
  /** The values in the order of the columns. Is undefined for columns that the row doesn't have. */
  values: readonly (SqlValue | undefined)[];
}

/**
 * Returns a value as the text that is stored. Null becomes an empty text, because in SQL a comparison with null is
 * never true. For an element of a parsed XML text, returns its content.
 */
function toStoredText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value === null) return '';
  if (typeof value !== 'object') return String(value);
  const xmlContent = (value as Record<string, unknown>)['#text'];
  return xmlContent === undefined ? JSON.stringify(value) : String(xmlContent);
}

const isBlank = (value: SqlValue | undefined): boolean => value === undefined || value === '';

/** Whether a row is new, although it has an ID. Callers use 0 or -1 for this. */
const isIdOfNewRow = (id: unknown): boolean => !id || Number(id) === -1;

/**
 * Prepares rows for writing: finds the column for each of their properties, even if the capitals differ. Properties
 * that aren't columns of the table are left out. `tableID` is the row ID. With `forceinsert`, a row is inserted as a
 * new one even if it has a row ID. The change log (`Sync`) only gets new rows.
 */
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

/** Whether a row has no values to write. */
export const isBlankRow = ({ values }: BatchRow): boolean => values.every((value) => value === undefined);

export function valuesByColumn({ columns }: RowBatch, { values }: BatchRow): Map<string, SqlValue> {
  const rowValues = new Map<string, SqlValue>();
  for (const [index, value] of values.entries())
    if (value !== undefined) rowValues.set(columns[index] as string, value);
  return rowValues;
}

/**
 * Returns the statement that inserts a row of a batch. Without an `id`, the database gives the row a new one.
 * `insertedColumnIndexes` are the indexes of the columns that have a value in any new row of the batch. All rows are
 * inserted with the same columns, so that the database only has to parse the SQL once.
 */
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

/** Returns the statements that insert all rows as new ones, each with the row ID at the same index of `ids`. */
export function prepareInsertsWithIds(table: string, rows: readonly object[], ids: readonly number[]): Statement[] {
  const batch = createRowBatch(
    table,
    rows.map((row) => ({ ...row, forceinsert: true })),
  );
  return batch.rows.map((row, index) => prepareInsert(batch, row, ids[index]));
}

/** Returns the statement that writes values into an existing row. Without values, it does nothing but find the row. */
export const prepareUpdate = (table: string, values: ReadonlyMap<string, SqlValue>, id: SqlValue): Statement => ({
  sql: `UPDATE ${table} SET ${[...values.keys()].map((column) => `${column} = ?`).join(', ') || 'tableID = tableID'} WHERE tableID = ?`,
  values: [...values.values(), id],
});
