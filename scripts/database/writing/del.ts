import type { SqlValue, Statement } from '#device/sql/sql';
import { enqueueWrite } from '../files/accessQueue';
import { codesDb, type Db, dbOfTable, isCodeTable } from '../files/files';
import { columnOf, columnsOf } from '../map/columns';
import { canRestoreDeletedRows } from '../map/enteredColumns';
import type { Column } from '../reading/query';
import type { TableName } from '../rows';
import { prepareDeleteLog, syncParamsOf } from './changeLog';
import type { WriteOptions } from './save';
import { writeLogged, writeUnlogged } from './write';

export interface DeleteOptions<T extends TableName> extends WriteOptions {
  /** Deletes the rows whose column equals the id, without change log. */
  column?: Column<T>;
}

/** Deletes prepared by a record module, for one transaction without change log. */
export interface BulkQuery {
  statements: Statement[];
  db?: Db;
}

/** A blank id names no row. */
export type DeleteId =
  string | number | null | undefined | { tidList: readonly number[] } | { tidStart: number; tidEnd: number };

const deleteFrom = (table: string, condition: string, ...values: SqlValue[]): Statement => ({
  sql: `DELETE FROM ${table} WHERE ${condition}`,
  values,
});

function deleteRange(table: string, from: number, to: number): Statement {
  // Files are sent one at a time, so their log rows outlast a range that was sent.
  const spared = table === 'Sync' && from !== to ? " AND stable != 'File'" : '';
  return deleteFrom(table, `tableID BETWEEN ? AND ?${spared}`, from, to);
}

/** The statement of a delete, nothing run; none for a blank id. */
export function delq<T extends TableName>(
  table: T,
  id: DeleteId,
  column: Column<T> = 'tableID' as Column<T>,
): Statement | undefined {
  const name = columnOf(table, column);
  if (!id) return undefined;
  if (typeof id !== 'object') return deleteFrom(table, `${name} = ?`, String(id));
  if ('tidStart' in id) return deleteRange(table, id.tidStart, id.tidEnd);
  return deleteFrom(table, 'tableID IN (SELECT value FROM json_each(?))', JSON.stringify(id.tidList));
}

/** Answers how many rows went. Only a row named by its row id leaves an entry in the change log. */
export async function del<T extends TableName>(
  table: T,
  id: DeleteId,
  { column, db, bypass }: DeleteOptions<T> = {},
): Promise<number> {
  const write = delq(table, id, column);
  if (!write) return 0;
  const isOneRow = typeof id !== 'object' && (!column || column === 'tableID');
  const params = isOneRow && !bypass ? syncParamsOf(table) : undefined;
  const remembered = canRestoreDeletedRows(table) ? [...columnsOf(table).values()] : [];
  const [result] = params
    ? await enqueueWrite(db, (user) =>
        writeLogged(
          dbOfTable(table, user),
          [{ statement: write, logStatement: prepareDeleteLog(table, params, id as SqlValue, remembered) }],
          user,
        ),
      )
    : await writeUnlogged(isCodeTable(table) ? codesDb : db, [write]);
  return result?.changes ?? 0;
}

/** Runs prepared deletes in one transaction, without change log. */
export async function delm({ statements, db }: BulkQuery): Promise<void> {
  if (statements.length) await writeUnlogged(db, statements);
}
