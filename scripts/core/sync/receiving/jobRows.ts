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

function findRequestedJobs(
  requestedOperations: readonly RequestedOperation[],
  renumberings: readonly Renumbering[],
): Set<unknown> {
  const numbers = new Set(requestedOperations.map(({ Rpid: jobNumber }) => jobNumber));
  for (const { from, to } of renumberings) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/** A run that only sends gets no updates or ignores them. A download of a complete table ignores deletions. */
const storesAllUpdates = (run: SyncRun): boolean => isSyncAllowed(run, 'Receive') && !isFullDownload(run.kind);

interface JobRows {
  rows: ReceivedRow[];
  /** The jobs of which all updates were received. */
  upToDateJobs: string[];
}

export const prepareJobTokens = (jobNumbers: readonly string[], { token }: SyncTimes): Statement => ({
  sql: 'UPDATE Removal SET rsynctoken = ? WHERE rnumber IN (SELECT value FROM json_each(?))',
  values: [token, JSON.stringify(jobNumbers)],
});

function findJobsWithNewRows(rowsToStore: IncomingRows['rowsToStore']): Set<unknown> {
  const tablesOfJobs = Object.entries(rowsToStore).filter(([table]) => syncTables[table]?.fk);
  const newRows = tablesOfJobs.flatMap(([, rows]) => rows.filter(({ tableID }) => !tableID));
  return new Set(newRows.map(({ rpidnumber: jobNumber }) => jobNumber));
}

/**
 * A reply may contain items of a job, but not the row of the job itself. Then the job gets a row with only its number,
 * so that the items belong to a job on this device. A stored job is returned as well, because the time of the reply is
 * written into its row.
 */
async function createLeftOutJobRows(
  { db }: SyncRun,
  { rowsToStore, deletedRows, jobNumbers }: IncomingRows,
): Promise<ReceivedRow[]> {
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
 * "JobSync" requests whole jobs, such as those of the coming days. A job that this device has just sent doesn't count,
 * because the server may only have replied with its key.
 */
function findWholeJobs(
  requestedOperations: readonly RequestedOperation[],
  { rowsToStore: { Removal: receivedJobs = [] }, acknowledgedRows: { Removal: acknowledgedJobs = [] } }: IncomingRows,
): ReceivedRow[] {
  const hasRequestedWholeJobs = requestedOperations.some(({ Type }) => Type === 'JobSync');
  return hasRequestedWholeJobs ? receivedJobs.filter((job) => !acknowledgedJobs.includes(job)) : [];
}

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
