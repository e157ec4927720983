import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, SyncStamps } from '../wire/reply';
import type { RequestEntry } from '../wire/request';
import type { IncomingRows } from './incoming';
import type { Renumbering } from './renumber';

/*
 * Each job has a sync token: the time from which the next request asks for its updates. The token may only be set to
 * the present time if the reply contains all updates of the job. Otherwise the missing ones would never be requested
 * again.
 */

/** Returns the numbers of the jobs that were requested by number. If a job has got a new number, it is included. */
function findRequestedJobs(
  requestEntries: readonly RequestEntry[],
  renumberings: readonly Renumbering[],
): Set<unknown> {
  const numbers = new Set(requestEntries.map(({ Rpid }) => Rpid));
  for (const { from, to } of renumberings) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/**
 * Whether this run stores all updates of the jobs that it requests. A run that only sends gets no updates or ignores
 * them. A download of a whole table ignores deletions.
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
export const prepareJobTokens = (jobNumbers: readonly string[], { token }: SyncStamps): Statement => ({
  sql: 'UPDATE Removal SET rsynctoken = ? WHERE rnumber IN (SELECT value FROM json_each(?))',
  values: [token, JSON.stringify(jobNumbers)],
});

/**
 * Returns the row of each job for which a reply contains anything. If the reply contains only a part of a job, such as
 * its items, and the job isn't on the device, it gets a row with nothing but its number.
 *
 * Also returns which jobs are up to date, so that the next request only asks for later updates. A job isn't up to date
 * if a page has only requested some of its rows.
 */
export async function createReceivedJobRows(
  run: SyncRun,
  requestEntries: readonly RequestEntry[],
  { rowsToStore, deletedRows, acknowledgedRows, jobs }: IncomingRows,
  renumberings: readonly Renumbering[],
  { date, time }: SyncStamps,
): Promise<JobRows> {
  const receivedJobs = rowsToStore.Removal ?? [];
  const numbersWithRow = new Set([...receivedJobs, ...(deletedRows.Removal ?? [])].map(({ rnumber }) => rnumber));
  const numbersWithoutRow = jobs.filter((jobNumber) => !numbersWithRow.has(jobNumber));
  const storedIds = await database.findLocalIds('Removal', 'rnumber', numbersWithoutRow, run.db);

  // If the user has removed a job from the device, it must not come back only because the office replies to a change
  // that was sent before, or because a message mentions the job. So only rows that are new to the device count.
  const isNewRow = ({ tableID }: ReceivedRow) => !tableID;
  const tablesOfJobs = Object.entries(rowsToStore).filter(([table]) => syncTables[table]?.fk);
  const numbersWithNewRows = new Set(
    tablesOfJobs.flatMap(([, rows]) => rows.filter(isNewRow).map(({ rpidnumber }) => rpidnumber)),
  );
  const partlyReceivedNumbers = numbersWithoutRow.filter(
    (jobNumber) => storedIds.has(jobNumber) || numbersWithNewRows.has(jobNumber),
  );
  const partlyReceivedJobs = partlyReceivedNumbers.map(
    (rnumber): ReceivedRow => ({ tableID: storedIds.get(rnumber) ?? null, rnumber }),
  );
  const allJobs = [...receivedJobs, ...partlyReceivedJobs];

  const completeEntries = storesAllUpdates(run) ? requestEntries : [];
  const requestedNumbers = findRequestedJobs(completeEntries, renumberings);
  // "JobSync" requests whole jobs, such as those of the coming days.
  const hasRequestedWholeJobs = completeEntries.some(({ Type }) => Type === 'JobSync');
  const isReceivedAsWhole = (job: ReceivedRow) =>
    hasRequestedWholeJobs && receivedJobs.includes(job) && !acknowledgedRows.Removal?.includes(job);
  const upToDateJobs = allJobs.filter((job) => requestedNumbers.has(job.rnumber) || isReceivedAsWhole(job));
  return {
    rows: allJobs.map(({ rsynctoken: _, ...job }) => ({ ...job, rsyncdate: date, rsynctime: time })),
    upToDateJobs: upToDateJobs.map(({ rnumber }) => String(rnumber)),
  };
}
