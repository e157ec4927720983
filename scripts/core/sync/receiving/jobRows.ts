import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, SyncStamps } from '../wire/reply';
import type { RequestEntry } from '../wire/request';
import type { IncomingRows } from './incoming';
import type { Renumbering } from './renumber';

/** The jobs that the message asked for by number, under their present numbers. */
function numbersOf(asked: readonly RequestEntry[], renumbered: readonly Renumbering[]): Set<unknown> {
  const numbers = new Set(asked.map(({ Rpid }) => Rpid));
  for (const { from, to } of renumbered) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/**
 * A run that only sends is not told the updates of its jobs, or leaves them out, and one that fetches a table anew takes no
 * deletions: they must come with the next receive.
 */
const hearsJobs = (run: SyncRun): boolean => isSyncAllowed(run, 'Receive') && !isFullDownload(run.kind);

interface JobRows {
  rows: ReceivedRow[];
  /** The jobs of which the reply tells all that is new. */
  upToDate: string[];
}

/** The next request asks for the updates of these jobs from here on. */
export const prepareJobTokens = (jobs: readonly string[], { token }: SyncStamps): Statement => ({
  sql: 'UPDATE Removal SET rsynctoken = ? WHERE rnumber IN (SELECT value FROM json_each(?))',
  values: [token, JSON.stringify(jobs)],
});

/**
 * The rows of the jobs, without their positions. A job of which only some rows came, because a screen asked for them,
 * is not up to date: all other news of it would be missed for ever. A job that is not here gets a bare row.
 */
export async function createReceivedJobRows(
  run: SyncRun,
  asked: readonly RequestEntry[],
  { rowsToStore, deletedRows, acknowledgedRows, jobs }: IncomingRows,
  renumbered: readonly Renumbering[],
  { date, time }: SyncStamps,
): Promise<JobRows> {
  const received = rowsToStore.Removal ?? [];
  const told = new Set([...received, ...(deletedRows.Removal ?? [])].map(({ rnumber }) => rnumber));
  const untold = jobs.filter((number) => !told.has(number));
  const stored = await database.findLocalIds('Removal', 'rnumber', untold, run.db);
  const isNewRow = ({ tableID }: ReceivedRow) => !tableID;
  const ofJobs = Object.entries(rowsToStore).filter(([table]) => syncTables[table]?.fk);
  const withNewRows = new Set(ofJobs.flatMap(([, rows]) => rows.filter(isNewRow).map(({ rpidnumber }) => rpidnumber)));
  // An answer about a job that was taken off the device must not bring it back, nor a message that mentions it.
  const others = untold.filter((number) => stored.has(number) || withNewRows.has(number));
  const bare = others.map((rnumber): ReceivedRow => ({ tableID: stored.get(rnumber) ?? null, rnumber }));
  const all = [...received, ...bare];
  const heard = hearsJobs(run) ? asked : [];
  const named = numbersOf(heard, renumbered);
  const wantsWork = heard.some(({ Type }) => Type === 'JobSync');
  const isWhole = (job: ReceivedRow) => wantsWork && received.includes(job) && !acknowledgedRows.Removal?.includes(job);
  return {
    rows: all.map(({ rsynctoken: _, ...job }) => ({ ...job, rsyncdate: date, rsynctime: time })),
    upToDate: all.filter((job) => named.has(job.rnumber) || isWhole(job)).map(({ rnumber }) => String(rnumber)),
  };
}
