import { isTemporaryJobNumber } from '#database/reading/jobNumbers';
import { type Change, isNewJob } from '#database/writing/loggedChange';
import { events } from '#session/events';

declare module '#session/events' {
  interface AppEvents {
    /** The server has refused a new job, because another job already has the number that the user has typed. */
    jobRefused: { job: string; reason: string };
  }
}

/*
 * The user can type a number for a new job. Meanwhile, the office may have given the same number to another customer's
 * job. So such a job is sent alone, before everything that belongs to it. If the server refuses the job, all other
 * changes can still be sent.
 */

const refusedJobs = new Set<string>();
events.on('sessionReset', () => refusedJobs.clear());

/** Other new jobs have a temporary number. */
export const isNewJobWithTypedNumber = (change: Change): boolean =>
  isNewJob(change) && !isTemporaryJobNumber(change.job);

export const isRefusedJob = (job: string): boolean => refusedJobs.has(job);

/** With a `reason`, the user is asked for another number. Leave the `reason` out if they are no longer signed in. */
export function recordRefusedJob(job: string, reason?: string): void {
  refusedJobs.add(job);
  if (reason !== undefined) events.emit('jobRefused', { job, reason });
}

export function selectJobWithTypedNumberOrAll(changes: Change[]): Change[] {
  const numberedJob = changes.find(isNewJobWithTypedNumber);
  if (!numberedJob) return changes;
  return changes.filter(({ table, rowId }) => table === 'Removal' && rowId === numberedJob.rowId);
}
