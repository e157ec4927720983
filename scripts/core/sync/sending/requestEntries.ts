import { database } from '#database/database';
import type { Removal } from '#database/rows';
import type { Change } from '#database/writing/loggedChange';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { isBlankKey } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestEntry } from '../wire/request';
import { createRunEntries, getJobsCheck, getNearDays } from './runEntries';

type Job = Pick<Removal, 'rnumber' | 'rsynctoken'>;

const fields = ['rnumber', 'rsynctoken'] as const;

/** Whose changes go along, and those of the coming days. */
const sentAndNear = (run: SyncRun, numbers: readonly string[]): Promise<Job[]> => {
  const [from, to] = getNearDays();
  return database.q({
    table: 'Removal',
    fields,
    conditions: [
      [
        { name: 'rsminspectioniso', op: 'gte', val: from },
        { name: 'rsminspectioniso', op: 'lte', val: to },
      ],
      [{ name: 'rnumber', op: 'in', val: numbers }],
    ],
    db: run.db,
  });
};

function involvedJobs(run: SyncRun, sent: readonly string[], asked: readonly RequestEntry[]): Promise<Job[]> | Job[] {
  if (sent.length && run.mode !== 'alone' && run.kind !== 'FileSync') return sentAndNear(run, sent);
  return asked.some(({ Type }) => Type === 'JobSync') ? removal.getSyncJobs(run.db) : [];
}

/** The days of which the diary on the device is asked for too: an answer about days can't tell what has left them. */
function heldDays({ kind, request: { number, start, end } }: SyncRun): readonly string[] {
  if (kind === 'JobSync' && start && !number) return [start, end || start];
  return kind === 'BackgroundSync' && ['BOTH', 'EXISTING JOBS'].includes(getJobsCheck()) ? getNearDays() : [];
}

/** The diary of these days: its jobs, and the entries that belong to none. */
async function nearDiary(run: SyncRun): Promise<{ entries: RequestEntry[]; jobs: Job[] }> {
  const [start, end] = heldDays(run);
  const pairs = start ? await diary.getRemovals({ dateField: 'dddateiso', start, end }) : [];
  return {
    jobs: pairs.flatMap(({ removal: job }) => (job.rnumber ? (job as Job) : [])),
    entries: pairs
      .filter(({ diary: { ddid, rpidnumber } }) => isBlankKey(rpidnumber) && !isBlankKey(ddid))
      .map(({ diary: { ddid, ddsynctoken } }) => ({
        Type: 'Diary',
        Ddid: ddid,
        LastSync: ignoreFutureToken(ddsynctoken),
      })),
  };
}

/** All that a message with these changes asks the office for. A job that has its token asks for what has changed since. */
export async function createRequestEntries(
  run: SyncRun,
  rows: readonly Change[],
  sent: readonly string[],
): Promise<RequestEntry[]> {
  const asked = await createRunEntries(run);
  const [near, involved, unanswered] = await Promise.all([
    nearDiary(run),
    involvedJobs(run, sent, asked),
    readUnacknowledgedJobs(
      run.db,
      rows.map(({ entryId }) => entryId),
    ),
  ]);
  const listed = new Set([...asked.map(({ Rpid }) => Rpid), ...unanswered.keys()]);
  const jobs = [...involved, ...near.jobs].filter(({ rnumber }) => !listed.has(rnumber) && listed.add(rnumber));
  return [
    ...asked,
    ...near.entries,
    ...jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: ignoreFutureToken(rsynctoken) })),
  ];
}
