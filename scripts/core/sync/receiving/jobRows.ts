import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { mayDo, type Run } from '../engine/run';
import type { JobsEntry } from '../wire/request';
import type { Incoming } from './incoming';
import type { Renumbering } from './renumber';
import type { ReceivedRow, Stamps } from './reply';

/** The jobs that the message asked for by number, under their present numbers. */
function numbersOf(asked: readonly JobsEntry[], renumbered: readonly Renumbering[]): Set<unknown> {
  const numbers = new Set(asked.map(({ Rpid }) => Rpid));
  for (const { from, to } of renumbered) if (numbers.has(from)) numbers.add(to);
  return numbers;
}

/**
 * The rows of the jobs, each with its new position. A job of which only some rows came, because a screen asked for
 * them, keeps the old one: else all other news of it would be missed for ever. A job that is not here gets a bare row.
 */
export async function jobRows(
  run: Run,
  asked: readonly JobsEntry[],
  { set, gone, answers, jobs }: Incoming,
  renumbered: readonly Renumbering[],
  { date, time, token }: Stamps,
): Promise<ReceivedRow[]> {
  const received = set.Removal ?? [];
  const told = new Set([...received, ...(gone.Removal ?? [])].map(({ rnumber }) => rnumber));
  const untold = jobs.filter((number) => !told.has(number));
  const stored = await database.twins('Removal', 'rnumber', untold, run.db);
  const isNews = ({ tableID }: ReceivedRow) => !tableID;
  const ofJobs = Object.entries(set).filter(([table]) => syncTables[table]?.fk);
  const withNews = new Set(ofJobs.flatMap(([, rows]) => rows.filter(isNews).map(({ rpidnumber }) => rpidnumber)));
  // An answer about a job that was taken off the device must not bring it back, nor a message that mentions it.
  const others = untold.filter((number) => stored.has(number) || withNews.has(number));
  // A device that only sends has left the news of its jobs out: they must come with the next receive.
  const heard = mayDo(run, 'Receive') ? asked : [];
  const upToDate = numbersOf(heard, renumbered);
  const wantsWork = heard.some(({ Type }) => Type === 'JobSync');
  const stamped = ({ rsynctoken: _, ...job }: ReceivedRow, isWhole: boolean): ReceivedRow => ({
    ...job,
    rsyncdate: date,
    rsynctime: time,
    ...((isWhole || upToDate.has(job.rnumber)) && { rsynctoken: token }),
  });
  return [
    ...received.map((job) => stamped(job, wantsWork && !answers.Removal?.includes(job))),
    ...others.map((rnumber) => stamped({ tableID: stored.get(rnumber) ?? null, rnumber }, false)),
  ];
}
