/*
 * Builds the list of what a sync request asks the server for. The run's own operations come first,
 * because they help decide which stored jobs are read. The diary, those jobs and the
 * unacknowledged jobs are then read in parallel. Jobs found through either the job read or the
 * diary are merged by number, and each is requested with its sync token. Diary entries without a
 * job are requested by their own key instead.
 */
import { database } from '#database/database';
import type { Job } from '#database/rows';
import type { Change } from '#database/writing/loggedChange';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { isBlankOrTemporary } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestedOperation } from '../wire/request';
import { createDiaryEntryOperation } from './neededUpdates';
import { createOperationsOfRun, getRequestedJobsSetting, getUpcomingDays } from './runOperations';

type JobWithToken = Pick<Job, 'rnumber' | 'rsynctoken'>;

const jobFields = ['rnumber', 'rsynctoken'] as const;

const readSentAndUpcomingJobs = (run: SyncRun, sentJobNumbers: readonly string[]): Promise<JobWithToken[]> => {
  const [firstDay, lastDay] = getUpcomingDays();
  const surveyDay = 'rsminspectioniso';
  return database.q({
    table: 'Removal',
    fields: jobFields,
    // Jobs that meet both conditions of the first list, or the condition of the second one.
    conditions: [
      [
        { name: surveyDay, op: 'gte', val: firstDay },
        { name: surveyDay, op: 'lte', val: lastDay },
      ],
      [{ name: 'rnumber', op: 'in', val: sentJobNumbers }],
    ],
    db: run.db,
  });
};

/**
 * Sent changes take precedence: then only their jobs and the upcoming ones are read, even if the
 * run contains a `JobSync`. The plain empty array needs no promise, because `Promise.all` accepts
 * both.
 */
function readJobsToUpdate(
  run: SyncRun,
  jobsOfChanges: readonly string[],
  operationsOfRun: readonly RequestedOperation[],
): Promise<JobWithToken[]> | JobWithToken[] {
  const isSendingChanges = jobsOfChanges.length > 0 && run.userRequestMode !== 'alone' && run.kind !== 'FileSync';
  if (isSendingChanges) return readSentAndUpcomingJobs(run, jobsOfChanges);
  const areJobsRequested = operationsOfRun.some(({ Type }) => Type === 'JobSync');
  return areJobsRequested ? removal.getSyncJobs(run.db) : [];
}

/**
 * The diary entries of these days are requested one by one. If only the days were requested, the reply wouldn't show
 * which entries the office has moved to another day.
 */
function getRequestedDays({ kind, request: { number: jobNumber, start, end } }: SyncRun): readonly string[] {
  // Without an end, the range is a single day. A `JobSync` for one job number gets no days at all.
  if (kind === 'JobSync' && start && !jobNumber) return [start, end || start];
  const areExistingJobsRequested = ['BOTH', 'EXISTING JOBS'].includes(getRequestedJobsSetting());
  return kind === 'BackgroundSync' && areExistingJobsRequested ? getUpcomingDays() : [];
}

async function readRequestedDiary(run: SyncRun): Promise<{ operations: RequestedOperation[]; jobs: JobWithToken[] }> {
  const [start, end] = getRequestedDays(run);
  // An empty range leaves `start` undefined, so the diary isn't read.
  const entriesWithJobs = start ? await diary.getRemovals({ dateField: 'dddateiso', start, end }) : [];
  // An entry with a blank or temporary key of its own is left out too, as it has no server key to
  // be requested by.
  const entriesWithoutJob = entriesWithJobs
    .map(({ diary: diaryEntry }) => diaryEntry)
    .filter(
      ({ ddid: serverKey, rpidnumber: jobNumber }) => isBlankOrTemporary(jobNumber) && !isBlankOrTemporary(serverKey),
    );
  return {
    jobs: entriesWithJobs.flatMap(({ removal: job }) => (job.rnumber ? (job as JobWithToken) : [])),
    operations: entriesWithoutJob.map(createDiaryEntryOperation),
  };
}

function createJobOperations(
  jobs: readonly JobWithToken[],
  skippedJobNumbers: ReadonlySet<unknown>,
): RequestedOperation[] {
  // The first token of a job wins. If R1 is in `jobsToUpdate` and again in the diary, it is
  // requested once, with the token from `jobsToUpdate`.
  const tokensByJobNumber = new Map<string, string>();
  for (const { rnumber: jobNumber, rsynctoken: syncToken } of jobs)
    if (!skippedJobNumbers.has(jobNumber) && !tokensByJobNumber.has(jobNumber))
      tokensByJobNumber.set(jobNumber, syncToken);
  return [...tokensByJobNumber].map(([jobNumber, syncToken]) => ({
    Rpid: jobNumber,
    LastSync: ignoreFutureToken(syncToken),
  }));
}

export async function createRequestedOperations(
  run: SyncRun,
  changes: readonly Change[],
  jobsOfChanges: readonly string[],
): Promise<RequestedOperation[]> {
  // This must finish before the parallel reads, because `readJobsToUpdate` looks for a `JobSync`
  // in the result.
  const operationsOfRun = await createOperationsOfRun(run);
  const changeIds = changes.map(({ changeId }) => changeId);
  const [requestedDiary, jobsToUpdate, unacknowledgedJobs] = await Promise.all([
    readRequestedDiary(run),
    readJobsToUpdate(run, jobsOfChanges, operationsOfRun),
    readUnacknowledgedJobs(run.db, changeIds),
  ]);
  // The run itself already requests some jobs (`Rpid`). The server doesn't have the new jobs yet.
  const skippedJobNumbers = new Set([...operationsOfRun.map(({ Rpid }) => Rpid), ...unacknowledgedJobs.keys()]);
  return [
    ...operationsOfRun,
    ...requestedDiary.operations,
    ...createJobOperations([...jobsToUpdate, ...requestedDiary.jobs], skippedJobNumbers),
  ];
}
