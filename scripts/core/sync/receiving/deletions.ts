import { database } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { HAS_USER_INPUT, prepareDeleteLog, prepareLogWrite, prepareRestoreLog } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { keyColumn } from './keys';

const idsOf = (rows: readonly ReceivedRow[]): string => JSON.stringify(rows.map(({ tableID }) => Number(tableID)));

/** Without their head, charges and costs are nowhere to be seen. */
const linesOf = { Custinvh: 'Custinvd', Costsh: 'Costs' };

/**
 * An invoice or a cost option that the office has deleted stays, and goes there whole, when it has lines that the office had not
 * heard of. To be called while the changes that this message has settled are still in the log.
 */
export async function keepParentsOfPendingLines(run: SyncRun, { deletedRows }: IncomingRows): Promise<Statement[]> {
  const jobs = JSON.stringify((deletedRows.Removal ?? []).map(({ rnumber }) => rnumber));
  const statements: Statement[] = [];
  for (const [table, lines] of Object.entries(linesOf)) {
    const rows = deletedRows[table] ?? [];
    if (!rows.length) continue;
    const found = await database.qp<{ id: number }>({
      query: `SELECT tableID AS id FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))
        AND rpidnumber NOT IN (SELECT value FROM json_each(?)) AND ${keyColumn(table)} IN (SELECT ${keyColumn(table)} FROM ${lines}
          WHERE tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND ${HAS_USER_INPUT}))`,
      values: [idsOf(rows), jobs, lines],
      db: run.db,
    });
    if (!found.length) continue;
    const ids = found.map(({ id }) => id);
    deletedRows[table] = rows.filter(({ tableID }) => !ids.includes(Number(tableID)));
    run.syncResult.needsAnotherRequest = true;
    statements.push(prepareRestoreLog(table, 'tableID IN (SELECT value FROM json_each(?))', [JSON.stringify(ids)]));
  }
  return statements;
}

/** The office hears once more of a deletion with which it answered a row of ours. */
function report(table: string, { tableID }: ReceivedRow): Statement {
  const { sql, values = [] } = prepareDeleteLog(table, syncTables[table]!, Number(tableID));
  return prepareLogWrite({
    sql: `SELECT * FROM (${sql}) AS entry WHERE sid NOT IN (SELECT sid FROM Sync WHERE stable = ?)`,
    values: [...values, table],
  });
}

/**
 * What the office deleted goes here too, unless there is work in it that the office has not seen:
 * then it stays, and is sent whole. What the app has written into it by itself is none.
 * A job stays as long as anything of it waits.
 */
function deleteRows(table: string, rows: readonly ReceivedRow[]): Statement[] {
  const ids = idsOf(rows);
  const hasWork = table === 'Removal' ? " OR rnumber IN (SELECT sfk FROM Sync WHERE sstatus != 'D')" : '';
  return [
    {
      sql: `DELETE FROM Sync WHERE stable = ?1 AND sstatus = 'M' AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?2))
        AND sid NOT IN (SELECT sid FROM Sync WHERE stable = ?1 AND ${HAS_USER_INPUT})`,
      values: [table, ids],
    },
    prepareRestoreLog(
      table,
      `tableID IN (SELECT value FROM json_each(?))
        AND tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus = 'M')`,
      [ids, table],
    ),
    {
      sql: `DELETE FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?)) AND NOT (
        tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus != 'D')${hasWork})`,
      values: [ids, table],
    },
  ];
}

/** Jobs that only wait for what was entered in them. They may be gone with any later message. */
const deleteJobs = (rows: readonly ReceivedRow[]): Statement[] => [
  {
    sql: `UPDATE Removal SET rsyncstatus = 'D' WHERE tableID IN (SELECT value FROM json_each(?))
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Removal')`,
    values: [idsOf(rows)],
  },
  {
    sql: "DELETE FROM Removal WHERE rsyncstatus = 'D' AND rnumber NOT IN (SELECT sfk FROM Sync WHERE sstatus != 'D' AND sfk != '')",
  },
];

export function prepareDeletions({ deletedRows, acknowledgedRows }: IncomingRows): Statement[] {
  const answered = new Set(Object.values(acknowledgedRows).flat());
  const statements = Object.entries(deletedRows)
    .filter(([table]) => !isCodeTable(table))
    .flatMap(([table, rows]) => [
      ...rows.filter((row) => answered.has(row)).map((row) => report(table, row)),
      ...deleteRows(table, rows),
    ]);
  return [...statements, ...deleteJobs(deletedRows.Removal ?? [])];
}

/** Codes and translations lie in a file of their own; the changes that wait lie in the user's. */
export async function prepareCodeDeletions({ deletedRows }: IncomingRows): Promise<Statement[]> {
  const statements: Statement[] = [];
  for (const [table, all] of Object.entries(deletedRows).filter(([name]) => isCodeTable(name))) {
    const query = 'SELECT sid FROM Sync WHERE stable = ?';
    const log = await database.qp<{ sid: string }>({ query, values: [table], db: database.getDb() });
    const edited = new Set(log.map(({ sid }) => sid));
    const rows = all.filter(({ tableID }) => !edited.has(String(tableID)));
    const sql = `DELETE FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))`;
    statements.push({ sql, values: [idsOf(rows)] });
  }
  return statements;
}
