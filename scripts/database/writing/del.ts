import type { SqlValue, Statement } from '#device/sql/sql';
import { enqueueWrite } from '../files/accessQueue';
import { type Db, dbOfTable, isSharedTable, sharedDb } from '../files/files';
import { columnOf, columnsOf } from '../map/columns';
import { canRestoreDeletedRows } from '../map/enteredColumns';
import type { Column } from '../reading/query';
import type { TableName } from '../rows';
import { prepareDeleteLog, syncParamsOf } from './changeLog';
import type { WriteOptions } from './save';
import { writeLogged, writeUnlogged } from './write';

export interface DeleteOptions<T extends TableName> extends WriteOptions {
  /** Deletes all rows that have the ID in this column. This isn't sent to the server. */
  column?: Column<T>;
}

export interface BulkQuery {
  statements: Statement[];
  db?: Db;
}

/** With an empty ID, nothing is deleted. */
export type DeleteId =
  string | number | null | undefined | { tidList: readonly number[] } | { tidStart: number; tidEnd: number };

const deleteFrom = (table: string, condition: string, ...values: SqlValue[]): Statement => ({
  sql: `DELETE FROM ${table} WHERE ${condition}`,
  values,
});

function deleteRange(table: string, firstId: number, lastId: number): Statement {
  // Files are uploaded separately. So their changes stay in the change log when a range of uploaded changes is deleted.
  const exceptFiles = table === 'Sync' && firstId !== lastId ? " AND stable != 'File'" : '';
  return deleteFrom(table, `tableID BETWEEN ? AND ?${exceptFiles}`, firstId, lastId);
}

/** Only prepares the statement, without running it. */
export function delq<T extends TableName>(
  table: T,
  id: DeleteId,
  column: Column<T> = 'tableID' as Column<T>,
): Statement | undefined {
  const columnName = columnOf(table, column);
  if (!id) return undefined;
  if (typeof id !== 'object') return deleteFrom(table, `${columnName} = ?`, String(id));
  if ('tidStart' in id) return deleteRange(table, id.tidStart, id.tidEnd);
  return deleteFrom(table, 'tableID IN (SELECT value FROM json_each(?))', JSON.stringify(id.tidList));
}

/**
 * Returns how many rows were deleted. Only the deletion of a single row by its row ID is added to the change log, and
 * so sent to the server. All other deletions only count for this device.
 */
export async function del<T extends TableName>(
  table: T,
  id: DeleteId,
  { column, db, bypass: skipChangeLog }: DeleteOptions<T> = {},
): Promise<number> {
  const statement = delq(table, id, column);
  if (!statement) return 0;
  const isSingleRow = typeof id !== 'object' && (!column || column === 'tableID');
  const syncParams = isSingleRow && !skipChangeLog ? syncParamsOf(table) : undefined;
  if (!syncParams) {
    const [result] = await writeUnlogged(isSharedTable(table) ? sharedDb : db, [statement]);
    return result?.changes ?? 0;
  }
  const rememberedColumns = canRestoreDeletedRows(table) ? [...columnsOf(table).values()] : [];
  const logStatement = prepareDeleteLog(table, syncParams, id as SqlValue, rememberedColumns);
  const [result] = await enqueueWrite(db, (userDb) =>
    writeLogged(dbOfTable(table, userDb), [{ statement, logStatement }], userDb),
  );
  return result?.changes ?? 0;
}

/** Runs the statements in one transaction. Their changes aren't added to the change log, so they aren't sent. */
export async function delm({ statements, db }: BulkQuery): Promise<void> {
  if (statements.length) await writeUnlogged(db, statements);
}
