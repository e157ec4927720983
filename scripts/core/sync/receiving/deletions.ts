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
 * | A row that was deleted on the server and …                       | … on this device                              |
 * | ---------------------------------------------------------------- | --------------------------------------------- |
 * | has no changes here, or only automatic ones                      | is deleted                                    |
 * | was changed by the user                                          | stays, and is sent again as a whole           |
 * | is an invoice or cost option in which the user has entered lines | does the same, unless its job was deleted     |
 * | is a job in which other rows were changed or added here          | stays with the status "D" until they are sent |
 */

const listRowIds = (rows: readonly ReceivedRow[]): string => JSON.stringify(rows.map(rowIdOf));

/** Invoices and cost options, with the tables of their lines. Lines are only visible in their parent. */
const lineTables = { Custinvh: 'Custinvd', Costsh: 'Costs' };

async function readParentsWithNewLines(
  { db }: SyncRun,
  parentTable: string,
  lineTable: string,
  deletedRows: IncomingRows['deletedRows'],
): Promise<number[]> {
  const deletedJobs = (deletedRows.Removal ?? []).map(({ rnumber: jobNumber }) => jobNumber);
  const parentKey = mainKeyColumn(parentTable);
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
 * Takes the kept parents out of `deletedRows`. The returned statements send them again.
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
 * This device has sent a row that was deleted on the server. The server waits until this device sends the deletion back
 * as a confirmation. A row with pending changes stays, so nothing is confirmed.
 */
function prepareDeletionConfirmation(table: string, row: ReceivedRow): Statement {
  const { sql, values = [] } = prepareDeleteLog(table, syncTables[table]!, rowIdOf(row));
  return prepareLogWrite({
    sql: `SELECT * FROM (${sql}) AS entry WHERE sid NOT IN (SELECT sid FROM Sync WHERE stable = ?)`,
    values: [...values, table],
  });
}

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

export function prepareDeletions({ deletedRows, acknowledgedRows }: IncomingRows): Statement[] {
  const acknowledged = new Set(Object.values(acknowledgedRows).flat());
  const statements = Object.entries(deletedRows)
    .filter(([table]) => !isSharedTable(table))
    .flatMap(([table, rows]) => [
      ...rows.filter((row) => acknowledged.has(row)).map((row) => prepareDeletionConfirmation(table, row)),
      ...prepareRowDeletions(table, rows),
    ]);
  return [...statements, ...preparePostponedJobDeletions(deletedRows.Removal ?? [])];
}

/**
 * All rows with pending changes stay. The changes are read first, because the change log is in another database than
 * the reference data.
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
