import { database } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { HAS_USER_INPUT, prepareDeleteLog, prepareLogWrite, prepareResendStatement } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { mainKeyColumn } from './keys';

/*
 * The office has deleted rows. They are deleted on this device, too, unless the user has pending changes in them. Then
 * the row stays, and is sent to the office as a whole. `Sync` is the change log, in which `sid` is the row ID of a
 * changed row and `sstatus` is "A" for an added, "M" for a modified and "D" for a deleted row.
 */

const rowIdsOf = (rows: readonly ReceivedRow[]): string => JSON.stringify(rows.map(({ tableID }) => Number(tableID)));

/** The tables of invoices and cost options, with the tables of their lines. Lines are only visible in their parent. */
const lineTables = { Custinvh: 'Custinvd', Costsh: 'Costs' };

/**
 * Keeps an invoice or a cost option that the office has deleted, if the user has entered lines in it that the office
 * didn't know at that time. The parent is taken out of `deletedRows`. The returned statements add it to the change log,
 * so that it is sent again. If the office has deleted the whole job, the parent isn't kept.
 *
 * Call this before the acknowledged changes are removed from the change log, because their lines count as well.
 */
export async function keepParentsOfPendingLines(run: SyncRun, { deletedRows }: IncomingRows): Promise<Statement[]> {
  const deletedJobs = JSON.stringify((deletedRows.Removal ?? []).map(({ rnumber }) => rnumber));
  const statements: Statement[] = [];
  for (const [parentTable, lineTable] of Object.entries(lineTables)) {
    const deletedParents = deletedRows[parentTable] ?? [];
    if (!deletedParents.length) continue;
    const key = mainKeyColumn(parentTable);
    const parentsToKeep = await database.qp<{ id: number }>({
      query: `SELECT tableID AS id FROM ${parentTable} WHERE tableID IN (SELECT value FROM json_each(?))
        AND rpidnumber NOT IN (SELECT value FROM json_each(?)) AND ${key} IN (SELECT ${key} FROM ${lineTable}
          WHERE tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND ${HAS_USER_INPUT}))`,
      values: [rowIdsOf(deletedParents), deletedJobs, lineTable],
      db: run.db,
    });
    if (!parentsToKeep.length) continue;
    const keptIds = parentsToKeep.map(({ id }) => id);
    deletedRows[parentTable] = deletedParents.filter(({ tableID }) => !keptIds.includes(Number(tableID)));
    run.syncResult.needsAnotherRequest = true;
    statements.push(
      prepareResendStatement(parentTable, 'tableID IN (SELECT value FROM json_each(?))', [JSON.stringify(keptIds)]),
    );
  }
  return statements;
}

/**
 * Adds a deletion to the change log, unless the row has pending changes. This device has sent the row, and the office
 * has returned it as deleted. The office then expects a confirmation that it was deleted here as well.
 */
function prepareDeletionReport(table: string, { tableID }: ReceivedRow): Statement {
  const { sql, values = [] } = prepareDeleteLog(table, syncTables[table]!, Number(tableID));
  return prepareLogWrite({
    sql: `SELECT * FROM (${sql}) AS entry WHERE sid NOT IN (SELECT sid FROM Sync WHERE stable = ?)`,
    values: [...values, table],
  });
}

/**
 * Returns the statements that delete rows which the office has deleted. A row stays if the user has changed it and the
 * office doesn't know that yet. It is then sent as a whole. Values that only the app has written into a row don't
 * count: they are removed from the change log. A job stays as long as it has any pending changes.
 *
 * `Sync` is the change log. `sid` is the ID of a changed row, and `sstatus` is "M" for a modified and "D" for a deleted
 * one.
 */
function prepareRowDeletions(table: string, rows: readonly ReceivedRow[]): Statement[] {
  const rowIds = rowIdsOf(rows);
  const orHasPendingChanges = table === 'Removal' ? " OR rnumber IN (SELECT sfk FROM Sync WHERE sstatus != 'D')" : '';
  const removeAutomaticChanges: Statement = {
    sql: `DELETE FROM Sync WHERE stable = ?1 AND sstatus = 'M' AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?2))
        AND sid NOT IN (SELECT sid FROM Sync WHERE stable = ?1 AND ${HAS_USER_INPUT})`,
    values: [table, rowIds],
  };
  const sendChangedRowsAgain = prepareResendStatement(
    table,
    `tableID IN (SELECT value FROM json_each(?))
        AND tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus = 'M')`,
    [rowIds, table],
  );
  const deleteOtherRows: Statement = {
    sql: `DELETE FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?)) AND NOT (
        tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus != 'D')${orHasPendingChanges})`,
    values: [rowIds, table],
  };
  return [removeAutomaticChanges, sendChangedRowsAgain, deleteOtherRows];
}

/**
 * Returns the statements for jobs that the office has deleted, but that still have pending changes. They are marked
 * with the status "D", unless the job itself was changed. A marked job is deleted after a later reply, when the change
 * log (`Sync`) has no more changes of it.
 */
const preparePostponedJobDeletions = (deletedJobs: readonly ReceivedRow[]): Statement[] => [
  {
    sql: `UPDATE Removal SET rsyncstatus = 'D' WHERE tableID IN (SELECT value FROM json_each(?))
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Removal')`,
    values: [rowIdsOf(deletedJobs)],
  },
  {
    sql: "DELETE FROM Removal WHERE rsyncstatus = 'D' AND rnumber NOT IN (SELECT sfk FROM Sync WHERE sstatus != 'D' AND sfk != '')",
  },
];

/** Returns the statements that delete what the office has deleted, except codes and translations. */
export function prepareDeletions({ deletedRows, acknowledgedRows }: IncomingRows): Statement[] {
  const acknowledged = new Set(Object.values(acknowledgedRows).flat());
  const statements = Object.entries(deletedRows)
    .filter(([table]) => !isCodeTable(table))
    .flatMap(([table, rows]) => [
      ...rows.filter((row) => acknowledged.has(row)).map((row) => prepareDeletionReport(table, row)),
      ...prepareRowDeletions(table, rows),
    ]);
  return [...statements, ...preparePostponedJobDeletions(deletedRows.Removal ?? [])];
}

/**
 * Returns the statements that delete codes and translations which the office has deleted. Rows with pending changes
 * stay. These are read first, because the change log is in the user's database, but the codes are in a database of
 * their own.
 */
export async function prepareCodeDeletions({ deletedRows }: IncomingRows): Promise<Statement[]> {
  const statements: Statement[] = [];
  for (const [table, deletedCodes] of Object.entries(deletedRows).filter(([name]) => isCodeTable(name))) {
    const query = 'SELECT sid FROM Sync WHERE stable = ?';
    const changes = await database.qp<{ sid: string }>({ query, values: [table], db: database.getDb() });
    const changedRowIds = new Set(changes.map(({ sid }) => sid));
    const unchangedCodes = deletedCodes.filter(({ tableID }) => !changedRowIds.has(String(tableID)));
    const sql = `DELETE FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))`;
    statements.push({ sql, values: [rowIdsOf(unchangedCodes)] });
  }
  return statements;
}
