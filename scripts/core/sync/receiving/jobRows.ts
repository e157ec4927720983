import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { isFull } from '../run/kinds';
import { mayDo, type Run } from '../run/run';
import type { ReceivedRow, Stamps } from '../wire/reply';
import type { JobsEntry } from '../wire/request';
import type { Incoming } from './incoming';
import type { Renumbering } from './renumber';

/** The jobs that the message asked for by number, under their present numbers. */
function numbersOf(asked: readonly JobsEntry[], renumbered: readonly Renumbering[]): Set<unknown> {
  const numbers = new Set(asked.map(({ Rpid }) => Rpid));
  for (const { from, to } of renumbered) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/**
 * A run that only sends is not told the updates of its jobs, or leaves them out, and one that fetches a table anew takes no
 * deletions: they must come with the next receive.
 */
const hearsJobs = (run: Run): boolean => mayDo(run, 'Receive') && !isFull(run.kind);

interface JobRows {
  rows: ReceivedRow[];
  /** The jobs of which the reply tells all that is new. */
  upToDate: string[];
}

/** The next request asks for the updates of these jobs from here on. */
export const jobPositions = (jobs: readonly string[], { token }: Stamps): Statement => ({
  sql: 'UPDATE Removal SET rsynctoken = ? WHERE rnumber IN (SELECT value FROM json_each(?))',
  values: [token, JSON.stringify(jobs)],
});

/**
 * The rows of the jobs, without their positions. A job of which only some rows came, because a screen asked for them,
 * is not up to date: all other news of it would be missed for ever. A job that is not here gets a bare row.
 */
export async function jobRows(
  run: Run,
  asked: readonly JobsEntry[],
  { set, gone, answers, jobs }: Incoming,
  renumbered: readonly Renumbering[],
  { date, time }: Stamps,
): Promise<JobRows> {
  const received = set.Removal ?? [];
  const told = new Set([...received, ...(gone.Removal ?? [])].map(({ rnumber }) => rnumber));
  const untold = jobs.filter((number) => !told.has(number));
  const stored = await database.twins('Removal', 'rnumber', untold, run.db);
  const isNewRow = ({ tableID }: ReceivedRow) => !tableID;
  const ofJobs = Object.entries(set).filter(([table]) => syncTables[table]?.fk);
  const withNewRows = new Set(ofJobs.flatMap(([, rows]) => rows.filter(isNewRow).map(({ rpidnumber }) => rpidnumber)));
  // An answer about a job that was taken off the device must not bring it back, nor a message that mentions it.
  const others = untold.filter((number) => stored.has(number) || withNewRows.has(number));
  const bare = others.map((rnumber): ReceivedRow => ({ tableID: stored.get(rnumber) ?? null, rnumber }));
  const all = [...received, ...bare];
  const heard = hearsJobs(run) ? asked : [];
  const named = numbersOf(heard, renumbered);
  const wantsWork = heard.some(({ Type }) => Type === 'JobSync');
  const isWhole = (job: ReceivedRow) => wantsWork && received.includes(job) && !answers.Removal?.includes(job);
  return {
    rows: all.map(({ rsynctoken: _, ...job }) => ({ ...job, rsyncdate: date, rsynctime: time })),
    upToDate: all.filter((job) => named.has(job.rnumber) || isWhole(job)).map(({ rnumber }) => String(rnumber)),
  };
}
