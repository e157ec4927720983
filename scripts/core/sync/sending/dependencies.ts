import { type Db, database } from '#database/database';
import { type Change, changedRowKeyOf } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

interface WaitingFile {
  id: number;
  /** The job number of the new row, or the day to which the row belongs. */
  key: string;
}

/**
 * Returns the files that can't be sent yet, because the server first needs their new job, appointment or item.
 * Otherwise it would add the file to another job with the same number, or to no item at all.
 */
export const findFilesOfNewOwners = (fileIds: readonly (string | number)[], db?: Db): Promise<WaitingFile[]> =>
  database.qp<WaitingFile>({
    // `newRecord` is a new row in the change log (`Sync`), with its table (`stable`), row ID (`sid`) and job (`sfk`). A
    // file belongs to a job (`rpidnumber`), an appointment (`ddid`) or an item (`fiitem`). The ID of a new appointment
    // begins with "-".
    query: `SELECT file.tableID AS id, newRecord.sfk AS key
      FROM File AS file JOIN Sync AS newRecord ON newRecord.sstatus = 'A'
      AND (newRecord.stable = 'Removal' AND newRecord.sfk = file.rpidnumber AND newRecord.sfk != ''
        OR newRecord.stable = 'Diary' AND file.ddid LIKE '-%'
          AND file.ddid = (SELECT ddid FROM Diary WHERE tableID = newRecord.sid)
        OR newRecord.stable = 'Remcost' AND lower(file.fitable) = 'remcost' AND newRecord.sid = file.fiitem)
      WHERE file.tableID IN (SELECT CAST(value AS INTEGER) FROM json_each(?))`,
    values: [JSON.stringify(fileIds)],
    db,
  });

async function readNewAppointmentIds(db: Db): Promise<string[]> {
  const query = `SELECT ddid AS temporaryId FROM Diary WHERE ddid LIKE '-%'
    AND tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Diary' AND sstatus = 'A')`;
  const newAppointments = await database.qp<{ temporaryId: string }>({ query, db });
  return newAppointments.map(({ temporaryId }) => temporaryId);
}

/** Working hours, review answers and the results of checks have the ID of their appointment in these columns. */
const appointmentColumns = { Remcost: 'ddid', Rating: 'ddid', Claimentity: 'clcredid' };

async function findRowsOfNewAppointments(db: Db): Promise<Set<string>> {
  const rowKeys = new Set<string>();
  const appointmentIds = await readNewAppointmentIds(db);
  if (!appointmentIds.length) return rowKeys;
  for (const [table, appointmentColumn] of Object.entries(appointmentColumns)) {
    const query = `SELECT tableID AS rowId FROM ${table} WHERE ${appointmentColumn} IN (SELECT value FROM json_each(?))`;
    const rows = await database.qp<{ rowId: number }>({ query, values: [JSON.stringify(appointmentIds)], db });
    for (const { rowId } of rows) rowKeys.add(`${table}/${rowId}`);
  }
  return rowKeys;
}

/** These rows are sent with the next request, when the server has given the appointments their keys. */
export async function skipRowsOfNewAppointments(run: SyncRun, changes: readonly Change[]): Promise<Change[]> {
  const waitingRows = changes.length ? await findRowsOfNewAppointments(run.db) : new Set<string>();
  const sendableChanges = changes.filter((change) => !waitingRows.has(changedRowKeyOf(change)));
  const areRowsSkipped = sendableChanges.length < changes.length;
  const hasNewAppointments = sendableChanges.some(({ table, status }) => table === 'Diary' && status === 'added');
  if (areRowsSkipped && hasNewAppointments) run.syncResult.needsAnotherRequest = true;
  return sendableChanges;
}
