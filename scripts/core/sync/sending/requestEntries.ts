import { database } from '#database/database';
import type { Removal } from '#database/rows';
import type { Change } from '#database/writing/loggedChange';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { isBlankOrTemporary } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestEntry } from '../wire/request';
import { createRunRequestEntries, getNearDays, getRequestedJobsSetting } from './runEntries';

/** A job with the time from which its updates are requested. */
type Job = Pick<Removal, 'rnumber' | 'rsynctoken'>;

const jobFields = ['rnumber', 'rsynctoken'] as const;

/** Reads the jobs with these numbers, and those of the next days. */
const readSentAndNearJobs = (run: SyncRun, jobNumbers: readonly string[]): Promise<Job[]> => {
  const [firstDay, lastDay] = getNearDays();
  return database.q({
    table: 'Removal',
    fields: jobFields,
    conditions: [
      [
        { name: 'rsminspectioniso', op: 'gte', val: firstDay },
        { name: 'rsminspectioniso', op: 'lte', val: lastDay },
      ],
      [{ name: 'rnumber', op: 'in', val: jobNumbers }],
    ],
    db: run.db,
  });
};

/**
 * Returns the jobs whose updates are requested together with what the run itself requests. `jobsOfChanges` are the jobs
 * to which the sent changes belong.
 */
function readInvolvedJobs(
  run: SyncRun,
  jobsOfChanges: readonly string[],
  runEntries: readonly RequestEntry[],
): Promise<Job[]> | Job[] {
  const isSendingChanges = jobsOfChanges.length > 0 && run.mode !== 'alone' && run.kind !== 'FileSync';
  if (isSendingChanges) return readSentAndNearJobs(run, jobsOfChanges);
  return runEntries.some(({ Type }) => Type === 'JobSync') ? removal.getSyncJobs(run.db) : [];
}

/**
 * Returns the first and the last day of which the diary entries on this device are requested one by one. If a run only
 * requested the days, the reply wouldn't say which entries the office has moved away from them.
 */
function getRequestedDays({ kind, request: { number, start, end } }: SyncRun): readonly string[] {
  if (kind === 'JobSync' && start && !number) return [start, end || start];
  return kind === 'BackgroundSync' && ['BOTH', 'EXISTING JOBS'].includes(getRequestedJobsSetting())
    ? getNearDays()
    : [];
}

/** Reads the diary of the requested days. Returns its jobs, and request entries for the diary entries without a job. */
async function readRequestedDiary(run: SyncRun): Promise<{ entries: RequestEntry[]; jobs: Job[] }> {
  const [start, end] = getRequestedDays(run);
  const diaryEntries = start ? await diary.getRemovals({ dateField: 'dddateiso', start, end }) : [];
  const entriesWithoutJob = diaryEntries
    .map((pair) => pair.diary)
    .filter(({ ddid, rpidnumber }) => isBlankOrTemporary(rpidnumber) && !isBlankOrTemporary(ddid));
  return {
    jobs: diaryEntries.flatMap(({ removal: job }) => (job.rnumber ? (job as Job) : [])),
    entries: entriesWithoutJob.map(({ ddid, ddsynctoken }) => ({
      Type: 'Diary',
      Ddid: ddid,
      LastSync: ignoreFutureToken(ddsynctoken),
    })),
  };
}

/**
 * Creates everything that a request with these changes asks the office for: what the run requests, and the updates of
 * the jobs that are involved. Of each job, only what has changed since the last request is asked for.
 */
export async function createRequestEntries(
  run: SyncRun,
  changes: readonly Change[],
  jobsOfChanges: readonly string[],
): Promise<RequestEntry[]> {
  const runEntries = await createRunRequestEntries(run);
  const sentChanges = changes.map(({ changeId }) => changeId);
  const [requestedDiary, involvedJobs, unacknowledgedJobs] = await Promise.all([
    readRequestedDiary(run),
    readInvolvedJobs(run, jobsOfChanges, runEntries),
    readUnacknowledgedJobs(run.db, sentChanges),
  ]);
  const skippedJobs = new Set([...runEntries.map(({ Rpid }) => Rpid), ...unacknowledgedJobs.keys()]);
  const jobs: Job[] = [];
  for (const job of [...involvedJobs, ...requestedDiary.jobs]) {
    if (skippedJobs.has(job.rnumber)) continue;
    skippedJobs.add(job.rnumber);
    jobs.push(job);
  }
  return [
    ...runEntries,
    ...requestedDiary.entries,
    ...jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: ignoreFutureToken(rsynctoken) })),
  ];
}
