import { database } from '#database/database';
import { isSharedTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { HAS_USER_INPUT, prepareDeleteLog, prepareLogWrite, prepareResendStatement } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { mainKeyColumn, rowIdOf } from './keys';
import { SELECT_CHANGED_ROW_IDS, SELECT_JSON_VALUES, STATUS_IS_MODIFIED, STATUS_IS_NOT_DELETED } from './sqlParts';

/*
 * Rows were deleted on the server. They are deleted on this device, too. But a row with pending changes of the user
 * stays, and is sent to the server as a whole. `Sync` is the change log, in which `sid` is the row ID of a changed row
 * and `sstatus` is "A" for an added, "M" for a modified and "D" for a deleted row.
 */

/** Returns the local IDs of the rows as JSON, in which SQL statements get a list of values. */
const listRowIds = (rows: readonly ReceivedRow[]): string => JSON.stringify(rows.map(rowIdOf));

/** The tables of invoices and cost options, with the tables of their lines. Lines are only visible in their parent. */
const lineTables = { Custinvh: 'Custinvd', Costsh: 'Costs' };

/**
 * Returns the row IDs of the invoices or cost options that were deleted on the server, although the user has entered
 * lines in them. If the whole job was deleted, they aren't returned.
 */
async function readParentsWithNewLines(
  { db }: SyncRun,
  parentTable: string,
  lineTable: string,
  deletedRows: IncomingRows['deletedRows'],
): Promise<number[]> {
  const deletedJobs = (deletedRows.Removal ?? []).map(({ rnumber: jobNumber }) => jobNumber);
  const parentKey = mainKeyColumn(parentTable);
  // `rpidnumber` is the job to which a parent belongs.
  const parents = await database.qp<{ id: number }>({
    query: `SELECT tableID AS id FROM ${parentTable}
        WHERE tableID IN ${SELECT_JSON_VALUES} AND rpidnumber NOT IN ${SELECT_JSON_VALUES}
        AND ${parentKey} IN (SELECT ${parentKey} FROM ${lineTable}
          WHERE tableID IN (${SELECT_CHANGED_ROW_IDS} AND ${HAS_USER_INPUT}))`,
    values: [listRowIds(deletedRows[parentTable] ?? []), JSON.stringify(deletedJobs), lineTable],
    db,
  });
  return parents.map(({ id }) => id);
}

/**
 * Keeps an invoice or a cost option that was deleted on the server, if the user has entered lines in it that the server
 * hasn't received yet. Otherwise, the user's lines would be lost. Such a parent is taken out of `deletedRows`, and the
 * returned statements add it to the change log, so that it is sent again. If the whole job was deleted, no parent is
 * kept.
 *
 * Call this before the acknowledged changes are removed from the change log, because acknowledged lines count as well.
 */
export async function keepDeletedParentsWithNewLines(
  run: SyncRun,
  { deletedRows }: IncomingRows,
): Promise<Statement[]> {
  const statements: Statement[] = [];
  for (const [parentTable, lineTable] of Object.entries(lineTables)) {
    const deletedParents = deletedRows[parentTable] ?? [];
    if (!deletedParents.length) continue;
    const keptIds = await readParentsWithNewLines(run, parentTable, lineTable, deletedRows);
    if (!keptIds.length) continue;
    deletedRows[parentTable] = deletedParents.filter((row) => !keptIds.includes(rowIdOf(row)));
    run.syncResult.needsAnotherRequest = true;
    statements.push(prepareResendStatement(parentTable, `tableID IN ${SELECT_JSON_VALUES}`, [JSON.stringify(keptIds)]));
  }
  return statements;
}

/**
 * This device may send a row that was deleted on the server. The server then replies that the row is deleted, and waits
 * until this device confirms that it has deleted the row, too. Returns the statement that adds this deletion to the
 * change log, so that it is sent with the next request. A row with pending changes stays, so nothing is confirmed.
 */
function prepareDeletionConfirmation(table: string, row: ReceivedRow): Statement {
  const { sql, values = [] } = prepareDeleteLog(table, syncTables[table]!, rowIdOf(row));
  // `Sync` is the change log, and `sid` the row ID of a changed row.
  return prepareLogWrite({
    sql: `SELECT * FROM (${sql}) AS entry WHERE sid NOT IN (SELECT sid FROM Sync WHERE stable = ?)`,
    values: [...values, table],
  });
}

/**
 * Returns the statements that delete rows which were deleted on the server. A row with unsent changes of the user
 * stays, and is sent again as a whole. Changes that only the app has made, such as calculated values, don't count, and
 * are removed from the change log. A job stays as long as anything in it has pending changes.
 *
 * `Sync` is the change log, with the table (`stable`), the row ID (`sid`) and the job (`sfk`) of each changed row.
 */
function prepareRowDeletions(table: string, deletedRows: readonly ReceivedRow[]): Statement[] {
  const rowIds = listRowIds(deletedRows);
  const orJobHasPendingChanges =
    table === 'Removal' ? ` OR rnumber IN (SELECT sfk FROM Sync WHERE ${STATUS_IS_NOT_DELETED})` : '';
  const removeAutomaticChanges: Statement = {
    sql: `DELETE FROM Sync
        WHERE stable = ?1 AND ${STATUS_IS_MODIFIED} AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?2))
        AND sid NOT IN (SELECT sid FROM Sync WHERE stable = ?1 AND ${HAS_USER_INPUT})`,
    values: [table, rowIds],
  };
  const sendChangedRowsAgain = prepareResendStatement(
    table,
    `tableID IN ${SELECT_JSON_VALUES} AND tableID IN (${SELECT_CHANGED_ROW_IDS} AND ${STATUS_IS_MODIFIED})`,
    [rowIds, table],
  );
  const deleteUnchangedRows: Statement = {
    sql: `DELETE FROM ${table} WHERE tableID IN ${SELECT_JSON_VALUES}
        AND NOT (tableID IN (${SELECT_CHANGED_ROW_IDS} AND ${STATUS_IS_NOT_DELETED})${orJobHasPendingChanges})`,
    values: [rowIds, table],
  };
  return [removeAutomaticChanges, sendChangedRowsAgain, deleteUnchangedRows];
}

/**
 * A job that was deleted on the server stays on this device as long as anything in it has pending changes. Returns two
 * statements. The first statement marks such jobs with the status "D" (deleted), unless the user has changed the job
 * itself. The second statement deletes marked jobs of which no changes are left in the change log (`Sync`, with the job
 * in `sfk`).
 */
function preparePostponedJobDeletions(deletedJobs: readonly ReceivedRow[]): Statement[] {
  const markJobs: Statement = {
    sql: `UPDATE Removal SET rsyncstatus = 'D' WHERE tableID IN ${SELECT_JSON_VALUES} AND tableID NOT IN (${SELECT_CHANGED_ROW_IDS})`,
    values: [listRowIds(deletedJobs), 'Removal'],
  };
  const deleteMarkedJobs: Statement = {
    sql: `DELETE FROM Removal WHERE rsyncstatus = 'D'
      AND rnumber NOT IN (SELECT sfk FROM Sync WHERE ${STATUS_IS_NOT_DELETED} AND sfk != '')`,
  };
  return [markJobs, deleteMarkedJobs];
}

/**
 * Returns the statements that delete the rows which were deleted on the server. Reference data and translations aren't
 * included.
 */
export function prepareDeletions({ deletedRows, acknowledgedRows }: IncomingRows): Statement[] {
  const acknowledged = new Set(Object.values(acknowledgedRows).flat());
  const statements = Object.entries(deletedRows)
    .filter(([table]) => !isSharedTable(table))
    .flatMap(([table, rows]) => [
      // These rows were sent by this device, and the server has returned them as deleted.
      ...rows.filter((row) => acknowledged.has(row)).map((row) => prepareDeletionConfirmation(table, row)),
      ...prepareRowDeletions(table, rows),
    ]);
  // `Removal` is the table of jobs. A job with pending changes is deleted later.
  return [...statements, ...preparePostponedJobDeletions(deletedRows.Removal ?? [])];
}

/**
 * Returns the statements that delete reference data (`Code`) and translations (`Language`) which were deleted on the
 * server. Rows that the user has changed and not sent yet stay. The changes are read first, because the change log
 * (`Sync`, with the table in `stable` and the row ID in `sid`) is in the user's database, but the reference data is in
 * a database of its own.
 */
export async function prepareReferenceDataDeletions({ deletedRows }: IncomingRows): Promise<Statement[]> {
  const statements: Statement[] = [];
  for (const [table, rows] of Object.entries(deletedRows).filter(([name]) => isSharedTable(name))) {
    const query = 'SELECT sid AS rowId FROM Sync WHERE stable = ?';
    const changes = await database.qp<{ rowId: string }>({ query, values: [table], db: database.getDb() });
    const changedRowIds = new Set(changes.map(({ rowId }) => rowId));
    const unchangedRows = rows.filter(({ tableID }) => !changedRowIds.has(String(tableID)));
    statements.push({
      sql: `DELETE FROM ${table} WHERE tableID IN ${SELECT_JSON_VALUES}`,
      values: [listRowIds(unchangedRows)],
    });
  }
  return statements;
}
