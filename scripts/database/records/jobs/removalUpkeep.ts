import { type BulkQuery, type ChangeSet, type Db, database, type TableName } from '#database/database';
import { latestJobNumber, replacedJobNumbers } from '#database/reading/jobNumbers';
import type { Removal } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { dates } from '#session/formats/dates';
import { removalTable } from './removalTable';

/** The tables whose rows are removed from the device together with their job, and the columns with the job's number. */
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
 * Prepares the deletion of a job's messages. Unsent messages stay, because somebody is waiting for them. Received
 * messages stay as well, because the office sends each message only once.
 */
const prepareMessageDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM Chat WHERE rpidnumber = ? AND (chfolder IS NOT 'outbox' OR mid != '')
    AND ifnull(chfolder, '') NOT IN ('inbox', 'saved')
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Chat')`,
  values: [jobNumber],
});

/** Prepares the deletion of a job's files. The attachments of unsent messages stay. */
const prepareFileDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM File WHERE rpidnumber = ? AND tableID NOT IN (
    SELECT CAST(attached.value AS INTEGER) FROM Chat, json_each(iif(json_valid(chhistory), chhistory, '{}'), '$.attachids') AS attached
    WHERE chfolder = 'outbox' AND ifnull(mid, '') = '')`,
  values: [jobNumber],
});

/** Whether the change log says that the job was created on this device and was never sent to the office. */
const isNewJob =
  "EXISTS (SELECT 1 FROM Sync AS job WHERE job.sfk = ?1 AND job.stable = 'Removal' AND job.sstatus = 'A')";

/** Whether a job was created on this device and was never sent to the office. */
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
 * Prepares the deletion of a job's events and check results, and of its entries in the change log. Events and check
 * results stay if the office has the job, because they may still have to be sent. If it never had the job, they are
 * deleted, because the next new job gets the same number.
 */
const prepareEventDeletion = (jobNumber: string | number): Statement[] => [
  ...['Claimentity', 'CostInvoice', 'Remdetail'].map((table) => ({
    sql: `DELETE FROM ${table} WHERE rpidnumber = ?1 AND ${isNewJob}`,
    values: [jobNumber],
  })),
  { sql: `DELETE FROM Event WHERE enumber = ?1 AND ${isNewJob}`, values: [jobNumber] },
  {
    sql: `DELETE FROM Sync WHERE sfk = ?1 AND (stable IN (SELECT value FROM json_each(?2)) OR ${isNewJob})`,
    values: [jobNumber, JSON.stringify(tablesWithJobData.map(([table]) => table))],
  },
];

/** Prepares the removal of jobs from this device, with everything that belongs to them. The office keeps them. */
export function deleteJobs({ Removal: jobs = [] }: ChangeSet): BulkQuery {
  const jobNumbers = jobs.flatMap(({ rnumber }) => latestJobNumber(rnumber) || []);
  return {
    statements: jobNumbers.flatMap((jobNumber) => [
      prepareMessageDeletion(jobNumber),
      ...tablesWithJobData.map(([table, column]) =>
        table === 'File'
          ? prepareFileDeletion(jobNumber)
          : { sql: `DELETE FROM ${table} WHERE ${column} = ?`, values: [jobNumber] },
      ),
      ...prepareEventDeletion(jobNumber),
    ]),
  };
}

/** Removes a job from this device, with everything that belongs to it. If that fails, nothing is removed. */
export const deleteJob = (jobNumber: string): Promise<void> =>
  database.delm(deleteJobs({ Removal: [{ rnumber: jobNumber }] }));

/** Returns the temporary numbers of the jobs that were created on this device. They count down from 999999. */
export async function getNewJobs(): Promise<{ rnum: string }[]> {
  const jobs = await removalTable.get([{ name: 'rnum', op: 'gte', val: '900000' }], { fields: ['rnum'] });
  // A number that the office has replaced can't be used again yet, because an open page may still have it.
  const usedNumbers = new Set([...jobs.map(({ rnum }) => rnum), ...replacedJobNumbers()]);
  const highestFirst = [...usedNumbers].sort().reverse();
  return highestFirst.map((rnum) => ({ rnum }));
}

/**
 * Returns the jobs for which a synchronisation asks the office: first those with unsent changes, then today's. Each
 * comes with the sync token of its last updates.
 */
export const getSyncJobs = (db?: Db): Promise<Pick<Removal, 'rnumber' | 'rsynctoken'>[]> =>
  database.qp({
    query: `SELECT rnumber, rsynctoken FROM Removal WHERE rnumber != '' AND (rnumber IN (SELECT sfk FROM Sync)
      OR rsminspectioniso = ?1 AND EXISTS (SELECT 1 FROM Sync)
      OR rnumber IN (SELECT rpidnumber FROM Diary WHERE dddateiso = ?1)) GROUP BY rnumber
      ORDER BY rnumber IN (SELECT sfk FROM Sync) DESC, rnumber`,
    values: [dates.workDay()],
    db,
  });
