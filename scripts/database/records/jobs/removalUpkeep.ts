import { type BulkQuery, type ChangeSet, type Db, database, type TableName } from '#database/database';
import { latestJobNumber, replacedJobNumbers } from '#database/reading/jobNumbers';
import type { Removal } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { dates } from '#session/formats/dates';
import { removalTable } from './removalTable';

/** Everything that leaves the device with its job, by the column that names the job. */
const jobTables = [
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
 * A message that was not sent yet stays: somebody is waiting for it. So does what the user has received, read or not: the
 * office sends it only once.
 */
const deleteMessages = (number: string | number): Statement => ({
  sql: `DELETE FROM Chat WHERE rpidnumber = ? AND (chfolder IS NOT 'outbox' OR mid != '')
    AND ifnull(chfolder, '') NOT IN ('inbox', 'saved')
    AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Chat')`,
  values: [number],
});

/** The files that such a message takes along stay with it. */
const deleteFiles = (number: string | number): Statement => ({
  sql: `DELETE FROM File WHERE rpidnumber = ? AND tableID NOT IN (
    SELECT CAST(attached.value AS INTEGER) FROM Chat, json_each(iif(json_valid(chhistory), chhistory, '{}'), '$.attachids') AS attached
    WHERE chfolder = 'outbox' AND ifnull(mid, '') = '')`,
  values: [number],
});

/** The office has never had the job. */
const isUnsent =
  "EXISTS (SELECT 1 FROM Sync AS job WHERE job.sfk = ?1 AND job.stable = 'Removal' AND job.sstatus = 'A')";

/** Whether the job was made on the device and still waits for its first sync. */
export async function isNeverSent(number: string, db?: Db): Promise<boolean> {
  const added = await database.q({
    table: 'Sync',
    fields: ['tableID'],
    conditions: [
      { name: 'sfk', op: 'key', val: number },
      { name: 'stable', op: 'key', val: 'Removal' },
      { name: 'sstatus', op: 'key', val: 'A' },
    ],
    db,
  });
  return added.length > 0;
}

/**
 * Status updates and the checks of a visit stay on the device, and so do their changes: the office has yet to hear.
 * Those of a job that it never had would pass to the next new job, which gets the same number.
 */
const deleteVisits = (number: string | number): Statement[] => [
  ...['Claimentity', 'CostInvoice', 'Remdetail'].map((table) => ({
    sql: `DELETE FROM ${table} WHERE rpidnumber = ?1 AND ${isUnsent}`,
    values: [number],
  })),
  { sql: `DELETE FROM Event WHERE enumber = ?1 AND ${isUnsent}`, values: [number] },
  {
    sql: `DELETE FROM Sync WHERE sfk = ?1 AND (stable IN (SELECT value FROM json_each(?2)) OR ${isUnsent})`,
    values: [number, JSON.stringify(jobTables.map(([table]) => table))],
  },
];

/** Prepares the deletes that take jobs off the device, with the unsent changes of all that goes. The office keeps them. */
export function deleteJobs({ Removal = [] }: ChangeSet): BulkQuery {
  const numbers = Removal.flatMap(({ rnumber }) => latestJobNumber(rnumber) || []);
  return {
    statements: numbers.flatMap((number) => [
      deleteMessages(number),
      ...jobTables.map(([table, column]) =>
        table === 'File' ? deleteFiles(number) : { sql: `DELETE FROM ${table} WHERE ${column} = ?`, values: [number] },
      ),
      ...deleteVisits(number),
    ]),
  };
}

/** Takes a job off the device: all that belongs to it, or nothing at all when it fails. */
export const deleteJob = (number: string): Promise<void> =>
  database.delm(deleteJobs({ Removal: [{ rnumber: number }] }));

/** Numbers of jobs made on the device, which count down from 999999; the highest first. */
export async function getNewJobs(): Promise<{ rnum: string }[]> {
  const jobs = await removalTable.get([{ name: 'rnum', op: 'gte', val: '900000' }], { fields: ['rnum'] });
  const numbers = new Set([...jobs.map(({ rnum }) => rnum), ...replacedJobNumbers()]);
  const highestFirst = [...numbers].sort().reverse();
  return highestFirst.map((rnum) => ({ rnum }));
}

/** The jobs that a sync of this user's data asks about: those with unsent changes, and today's. Each comes once, with its last token. */
export const getSyncJobs = (db?: Db): Promise<Pick<Removal, 'rnumber' | 'rsynctoken'>[]> =>
  database.qp({
    query: `SELECT rnumber, rsynctoken FROM Removal WHERE rnumber != '' AND (rnumber IN (SELECT sfk FROM Sync)
      OR rsminspectioniso = ?1 AND EXISTS (SELECT 1 FROM Sync)
      OR rnumber IN (SELECT rpidnumber FROM Diary WHERE dddateiso = ?1)) GROUP BY rnumber
      ORDER BY rnumber IN (SELECT sfk FROM Sync) DESC, rnumber`,
    values: [dates.workDay()],
    db,
  });
