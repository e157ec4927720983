import { type BulkQuery, type ChangeSet, type Db, database, type TableName } from '#database/database';
import { latestJobNumber, replacedJobNumbers } from '#database/reading/jobNumbers';
import type { Job } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { dates } from '#session/formats/dates';
import { removalTable } from './removalTable';

/** The rows of these tables are deleted together with their job. */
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

/** Unsent messages stay. Received messages stay as well, because the server sends each message only once. */
const prepareMessageDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM Chat WHERE rpidnumber = ? AND (chfolder IS NOT 'outbox' OR mid != '')
    AND ifnull(chfolder, '') NOT IN ('inbox', 'saved')
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Chat')`,
  values: [jobNumber],
});

/** Attachments of unsent messages stay. */
const prepareFileDeletion = (jobNumber: string | number): Statement => ({
  sql: `DELETE FROM File WHERE rpidnumber = ? AND tableID NOT IN (
    SELECT CAST(attached.value AS INTEGER) FROM Chat, json_each(iif(json_valid(chhistory), chhistory, '{}'), '$.attachids') AS attached
    WHERE chfolder = 'outbox' AND ifnull(mid, '') = '')`,
  values: [jobNumber],
});

/** The change log (`Sync`) still has the entry that the job (`?1`) was added ("A") on this device. */
const JOB_IS_NEVER_SENT =
  "EXISTS (SELECT 1 FROM Sync AS job WHERE job.sfk = ?1 AND job.stable = 'Removal' AND job.sstatus = 'A')";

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
 * If the server has the job, its events and check results stay, because they may still have to be sent. If the job was
 * never sent, they are deleted as well, because the next new job gets the same temporary number.
 */
const prepareUnsentDataDeletion = (jobNumber: string | number): Statement[] => [
  ...['Claimentity', 'CostInvoice', 'Remdetail'].map((table) => ({
    sql: `DELETE FROM ${table} WHERE rpidnumber = ?1 AND ${JOB_IS_NEVER_SENT}`,
    values: [jobNumber],
  })),
  { sql: `DELETE FROM Event WHERE enumber = ?1 AND ${JOB_IS_NEVER_SENT}`, values: [jobNumber] },
  // `sfk` is the number of the job to which a pending change belongs.
  {
    sql: `DELETE FROM Sync WHERE sfk = ?1 AND (stable IN (SELECT value FROM json_each(?2)) OR ${JOB_IS_NEVER_SENT})`,
    values: [jobNumber, JSON.stringify(tablesWithJobData.map(([table]) => table))],
  },
];

/** Only returns the statements that delete the jobs from this device. The server still has them afterwards. */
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

export const deleteJob = (jobNumber: string): Promise<void> =>
  database.delm(deleteJobs({ Removal: [{ rnumber: jobNumber }] }));

/** Returns the temporary numbers that new jobs have or had, the highest first. They count down from 999999. */
export async function getNewJobs(): Promise<{ rnum: string }[]> {
  const jobs = await removalTable.get([{ name: 'rnum', op: 'gte', val: '900000' }], { fields: ['rnum'] });
  // Include the numbers that the server has already replaced, because an open page may still use them.
  const usedNumbers = new Set([...jobs.map(({ rnum }) => rnum), ...replacedJobNumbers()]);
  const highestFirst = [...usedNumbers].sort().reverse();
  return highestFirst.map((rnum) => ({ rnum }));
}

/**
 * Returns the jobs for which a synchronisation requests updates: first those with unsent changes, then those with a
 * diary entry today. If there are any unsent changes, the jobs that are surveyed today are included, too.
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
