import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, SyncTimes } from '../wire/reply';
import type { RequestedOperation } from '../wire/request';
import type { IncomingRows } from './incoming';
import type { Renumbering } from './renumber';

/*
 * Each job has a sync token: the time from which the next request asks for its updates. The token may only be set to
 * the present time if the reply contains all updates of the job. Otherwise the missing updates would never be
 * requested.
 */

/**
 * Returns the numbers of the jobs that the request has asked for by number. If the server has given a job a new number,
 * the new number is included as well.
 */
function findRequestedJobs(
  requestedOperations: readonly RequestedOperation[],
  renumberings: readonly Renumbering[],
): Set<unknown> {
  const numbers = new Set(requestedOperations.map(({ Rpid: jobNumber }) => jobNumber));
  for (const { from, to } of renumberings) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/**
 * Whether this run stores all updates of the jobs that it requests. A run that only sends gets no updates or ignores
 * them. A download of a complete table ignores deletions.
 */
const storesAllUpdates = (run: SyncRun): boolean => isSyncAllowed(run, 'Receive') && !isFullDownload(run.kind);

interface JobRows {
  /** The rows for the table `Removal`. */
  rows: ReceivedRow[];
  /** The numbers of the jobs of which all updates were received. */
  upToDateJobs: string[];
}

/**
 * Returns the statement that sets the sync tokens of these jobs, so that the next request asks only for later updates.
 */
export const prepareJobTokens = (jobNumbers: readonly string[], { token }: SyncTimes): Statement => ({
  sql: 'UPDATE Removal SET rsynctoken = ? WHERE rnumber IN (SELECT value FROM json_each(?))',
  values: [token, JSON.stringify(jobNumbers)],
});

/** Returns the numbers of the jobs for which the reply has rows that aren't on this device yet. */
function findJobsWithNewRows(rowsToStore: IncomingRows['rowsToStore']): Set<unknown> {
  const tablesOfJobs = Object.entries(rowsToStore).filter(([table]) => syncTables[table]?.fk);
  const newRows = tablesOfJobs.flatMap(([, rows]) => rows.filter(({ tableID }) => !tableID));
  return new Set(newRows.map(({ rpidnumber: jobNumber }) => jobNumber));
}

/**
 * A reply may contain items of a job, but not the row of the job itself. Returns a row for each such job, with nothing
 * but the number of the job, so that the items belong to a job on this device. If the job is already stored, its row is
 * returned as well, because the time of the reply is written into it.
 */
async function createLeftOutJobRows(
  { db }: SyncRun,
  { rowsToStore, deletedRows, jobNumbers }: IncomingRows,
): Promise<ReceivedRow[]> {
  // The jobs themselves are in the table `Removal`.
  const jobRows = [...(rowsToStore.Removal ?? []), ...(deletedRows.Removal ?? [])];
  const numbersWithRow = new Set(jobRows.map(({ rnumber: jobNumber }) => jobNumber));
  const numbersWithoutRow = jobNumbers.filter((jobNumber) => !numbersWithRow.has(jobNumber));
  const rowIdsByJobNumber = await database.findLocalIds('Removal', 'rnumber', numbersWithoutRow, db);

  // If the user has removed a job from the device, it must not come back only because the server replies to a change
  // that was sent before, or because a message mentions the job. So a job that isn't stored only gets a row if the
  // reply has new rows for it.
  const jobsWithNewRows = findJobsWithNewRows(rowsToStore);
  return numbersWithoutRow
    .filter((jobNumber) => rowIdsByJobNumber.has(jobNumber) || jobsWithNewRows.has(jobNumber))
    .map((jobNumber) => ({ tableID: rowIdsByJobNumber.get(jobNumber) ?? null, rnumber: jobNumber }));
}

/**
 * Returns the jobs that the server has sent as a whole, with everything that belongs to them. The operation "JobSync"
 * requests whole jobs, such as the jobs of the coming days. A job that this device has just sent doesn't count, because
 * the server may only have replied with its key.
 */
function findWholeJobs(
  requestedOperations: readonly RequestedOperation[],
  { rowsToStore: { Removal: receivedJobs = [] }, acknowledgedRows: { Removal: acknowledgedJobs = [] } }: IncomingRows,
): ReceivedRow[] {
  const hasRequestedWholeJobs = requestedOperations.some(({ Type }) => Type === 'JobSync');
  return hasRequestedWholeJobs ? receivedJobs.filter((job) => !acknowledgedJobs.includes(job)) : [];
}

/**
 * Returns a row for the table of jobs (`Removal`) for each job for which the reply contains data.
 *
 * Also returns which jobs are up to date now, so that the next request only asks for later updates. A job isn't up to
 * date if a page has only requested some of its rows.
 */
export async function createReceivedJobRows(
  run: SyncRun,
  requestedOperations: readonly RequestedOperation[],
  incomingRows: IncomingRows,
  renumberings: readonly Renumbering[],
  { date, time }: SyncTimes,
): Promise<JobRows> {
  const jobs = [...(incomingRows.rowsToStore.Removal ?? []), ...(await createLeftOutJobRows(run, incomingRows))];
  const operationsWithAllUpdates = storesAllUpdates(run) ? requestedOperations : [];
  const requestedNumbers = findRequestedJobs(operationsWithAllUpdates, renumberings);
  const wholeJobs = new Set(findWholeJobs(operationsWithAllUpdates, incomingRows));
  const upToDateJobs = jobs.filter((job) => requestedNumbers.has(job.rnumber) || wholeJobs.has(job));
  return {
    // The sync token is left out, because only the jobs that are up to date get a new token.
    rows: jobs.map(({ rsynctoken: _, ...job }) => ({ ...job, rsyncdate: date, rsynctime: time })),
    upToDateJobs: upToDateJobs.map(({ rnumber: jobNumber }) => String(jobNumber)),
  };
}
