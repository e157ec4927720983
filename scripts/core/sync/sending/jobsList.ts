import { database } from '#database/database';
import type { Removal } from '#database/rows';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { believable } from '../engine/positions';
import type { Run } from '../engine/run';
import { isBlank } from '../receiving/keys';
import { unansweredJobs } from '../receiving/newJobs';
import type { JobsEntry } from '../wire/request';
import type { ChangeRow } from './changes';
import { dateRange, hoursSince, jobsCheck, kindEntries } from './kindEntries';

type Job = Pick<Removal, 'rnumber' | 'rsynctoken'>;

const fields = ['rnumber', 'rsynctoken'] as const;

/** Whose changes go along, and those of the coming days. */
const sentAndNear = (run: Run, numbers: readonly string[]): Promise<Job[]> => {
  const [from, to] = dateRange();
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

function involvedJobs(run: Run, sent: readonly string[], asked: readonly JobsEntry[]): Promise<Job[]> | Job[] {
  if (run.request.knownJobs) return sentAndNear(run, sent);
  if (sent.length && run.mode !== 'alone' && run.kind !== 'FileSync') return sentAndNear(run, sent);
  return asked.some(({ Type }) => Type === 'JobSync') ? removal.getSyncJobs() : [];
}

/** The days of which the entries on the device are asked for by name: an answer about days can't tell what left them. */
function heldDays({ kind, request: { start, end, knownJobs } }: Run): readonly string[] | undefined {
  if (knownJobs) return dateRange();
  if (kind === 'JobSync' && start) return [start, end || start];
  return kind === 'BackgroundSync' && ['BOTH', 'EXISTING JOBS'].includes(jobsCheck()) ? dateRange() : undefined;
}

/**
 * The diary of these days, and of those whose hours a colleague may have entered since: its jobs, and each entry by its own
 * key, for the news of a job can't name what has left it.
 */
async function nearDiary(run: Run): Promise<{ entries: JobsEntry[]; jobs: Job[] }> {
  const [from, end] = heldDays(run) ?? [];
  const [start] = from ? [from, hoursSince()].sort() : [];
  const pairs = start ? await diary.getRemovals({ dateField: 'dddateiso', start, end }) : [];
  return {
    jobs: pairs.flatMap(({ removal: job }) => (job.rnumber ? (job as Job) : [])),
    entries: pairs
      .filter(({ diary: { ddid } }) => !isBlank(ddid))
      .map(({ diary: { ddid, ddsynctoken } }) => ({ Type: 'Diary', Ddid: ddid, LastSync: believable(ddsynctoken) })),
  };
}

/** All that a message with these changes asks the office for. A job that has its token asks for what has changed since. */
export async function jobsList(run: Run, rows: readonly ChangeRow[], sent: readonly string[]): Promise<JobsEntry[]> {
  const asked = await kindEntries(run);
  const [near, involved, unanswered] = await Promise.all([
    nearDiary(run),
    involvedJobs(run, sent, asked),
    unansweredJobs(
      run.db,
      rows.map(({ tableID }) => tableID),
    ),
  ]);
  const listed = new Set([...asked.map(({ Rpid }) => Rpid), ...unanswered.keys()]);
  const jobs = [...involved, ...near.jobs].filter(({ rnumber }) => !listed.has(rnumber) && listed.add(rnumber));
  return [
    ...asked,
    ...near.entries,
    ...jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: believable(rsynctoken) })),
  ];
}
