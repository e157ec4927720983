import { type BulkQuery, type ChangeSet, type Db, database, type TableName } from '#database/database';
import { latestJobNumber, replacedJobNumbers } from '#database/reading/jobNumbers';
import type { Job } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { dates } from '#session/formats/dates';
import { removalTable } from './removalTable';

/**
 * The tables whose rows are deleted from the device together with their job, each with the column that contains the job
 * number.
 */
const tablesWithJobData = [
  ['Costs', 'rpidnumber'],
  ['Costsh', 'rpidnumber'],
  ['Custcon', 'rpidnumber'],
  ['Custinvd', 'rpidnumber'],
  ['Custinvh', 'rpidnumber'],
  ['Diary', 'rpidnumber'],
  ['File', 'rpidnumber'],
  ['Rating', 'rpidnumber'],
  ['Remcost', 'rpidnumber'],
  ['Removal', 'rnumber'],
  ['Waybill', 'rpidnumber'],
] as const satisfies [TableName, string][];

/**
 * Prepares the deletion of a job's messages from the device. Unsent messages stay, because they still have to be sent.
 * Received messages stay as well, because the server sends each message only once.
 */
const prepareMessageDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM Chat WHERE rpidnumber = ? AND (chfolder IS NOT 'outbox' OR mid != '')
    AND ifnull(chfolder, '') NOT IN ('inbox', 'saved')
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Chat')`,
  values: [jobNumber],
});

/** Prepares the deletion of a job's photos and other files from the device. Attachments of unsent messages stay. */
const prepareFileDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM File WHERE rpidnumber = ? AND tableID NOT IN (
    SELECT CAST(attached.value AS INTEGER) FROM Chat, json_each(iif(json_valid(chhistory), chhistory, '{}'), '$.attachids') AS attached
    WHERE chfolder = 'outbox' AND ifnull(mid, '') = '')`,
  values: [jobNumber],
});

/**
 * SQL: whether a job (`?1` is its number) was created on this device and never sent to the server. Then the change log
 * (`Sync`) still has an entry that says that the job was added ("A").
 */
const JOB_IS_NEVER_SENT =
  "EXISTS (SELECT 1 FROM Sync AS job WHERE job.sfk = ?1 AND job.stable = 'Removal' AND job.sstatus = 'A')";

/**
 * Whether a job was created on this device and never sent to the server. Then the change log (`Sync`) still has an
 * entry that says that the job was added ("A").
 */
export async function isNeverSent(jobNumber: string, db?: Db): Promise<boolean> {
  const logEntries = await database.q({
    table: 'Sync',
    fields: ['tableID'],
    conditions: [
      { name: 'sfk', op: 'key', val: jobNumber },
      { name: 'stable', op: 'key', val: 'Removal' },
      { name: 'sstatus', op: 'key', val: 'A' },
    ],
    db,
  });
  return logEntries.length > 0;
}

/**
 * Prepares the deletion of a job's pending changes, events and check results from the device.
 *
 * If the server has the job, its events and check results stay, because they may still have to be sent. If the job was
 * never sent, they are deleted as well, because the next new job gets the same temporary number.
 */
const prepareUnsentDataDeletion = (jobNumber: string | number): Statement[] => [
  ...['Claimentity', 'CostInvoice', 'Remdetail'].map((table) => ({
    sql: `DELETE FROM ${table} WHERE rpidnumber = ?1 AND ${JOB_IS_NEVER_SENT}`,
    values: [jobNumber],
  })),
  { sql: `DELETE FROM Event WHERE enumber = ?1 AND ${JOB_IS_NEVER_SENT}`, values: [jobNumber] },
  // The pending changes of the job. `sfk` is the number of the job to which a change belongs.
  {
    sql: `DELETE FROM Sync WHERE sfk = ?1 AND (stable IN (SELECT value FROM json_each(?2)) OR ${JOB_IS_NEVER_SENT})`,
    values: [jobNumber, JSON.stringify(tablesWithJobData.map(([table]) => table))],
  },
];

/**
 * Returns the SQL statements that delete jobs from this device, with their items, photos, invoices and so on. The
 * server still has the jobs afterwards.
 */
export function deleteJobs({ Removal: jobs = [] }: ChangeSet): BulkQuery {
  const jobNumbers = jobs.flatMap(({ rnumber: jobNumber }) => latestJobNumber(jobNumber) || []);
  return {
    statements: jobNumbers.flatMap((jobNumber) => [
      prepareMessageDeletion(jobNumber),
      ...tablesWithJobData.map(([table, column]) =>
        table === 'File'
          ? prepareFileDeletion(jobNumber)
          : { sql: `DELETE FROM ${table} WHERE ${column} = ?`, values: [jobNumber] },
      ),
      ...prepareUnsentDataDeletion(jobNumber),
    ]),
  };
}

/** Deletes a job from this device, with its items, photos, invoices and so on. If this fails, nothing is deleted. */
export const deleteJob = (jobNumber: string): Promise<void> =>
  database.delm(deleteJobs({ Removal: [{ rnumber: jobNumber }] }));

/**
 * Returns the temporary numbers that were used for new jobs on this device, the highest first. The next new job must
 * get another one. These numbers count down from 999999.
 */
export async function getNewJobs(): Promise<{ rnum: string }[]> {
  const jobs = await removalTable.get([{ name: 'rnum', op: 'gte', val: '900000' }], { fields: ['rnum'] });
  // Include the numbers that the server has already replaced, because an open page may still use them.
  const usedNumbers = new Set([...jobs.map(({ rnum }) => rnum), ...replacedJobNumbers()]);
  const highestFirst = [...usedNumbers].sort().reverse();
  return highestFirst.map((rnum) => ({ rnum }));
}

/**
 * Returns the jobs for which a synchronisation requests updates from the server. These are the jobs with unsent
 * changes, followed by those with a diary entry today. If there are any unsent changes, the jobs that are surveyed
 * today are included, too. The sync token of a job (`rsynctoken`) is the point from which updates are requested.
 */
export const getSyncJobs = (db?: Db): Promise<Pick<Job, 'rnumber' | 'rsynctoken'>[]> =>
  database.qp({
    query: `SELECT rnumber, rsynctoken FROM Removal WHERE rnumber != '' AND (rnumber IN (SELECT sfk FROM Sync)
      OR rsminspectioniso = ?1 AND EXISTS (SELECT 1 FROM Sync)
      OR rnumber IN (SELECT rpidnumber FROM Diary WHERE dddateiso = ?1)) GROUP BY rnumber
      ORDER BY rnumber IN (SELECT sfk FROM Sync) DESC, rnumber`,
    values: [dates.workDay()],
    db,
  });
