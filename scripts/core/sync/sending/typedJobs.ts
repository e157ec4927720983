import { isTemporaryJobNumber } from '#database/reading/jobNumbers';
import { type Change, isNewJob } from '#database/writing/loggedChange';
import { events } from '#session/events';

declare module '#session/events' {
  interface AppEvents {
    /** The office does not take a new job under the number that the user has typed. */
    jobRefused: { job: string; reason: string };
  }
}

/*
 * The number of a new job that the user has typed may be another customer's by now. Such a job goes alone, before all
 * that belongs to it: when the office refuses it, everything else goes on.
 */

const refused = new Set<string>();
events.on('sessionReset', () => refused.clear());

export const hasTypedNumber = (row: Change): boolean => isNewJob(row) && !isTemporaryJobNumber(row.job);

export const isRefusedJob = (job: string): boolean => refused.has(job);

/** Without a reason, its user is not here to give it another number. */
export function recordRefusedJob(job: string, reason?: string): void {
  refused.add(job);
  if (reason !== undefined) events.emit('jobRefused', { job, reason });
}

/** The first of these jobs alone; without any, all the rows. */
export function selectTypedJob(rows: Change[]): Change[] {
  const job = rows.find(hasTypedNumber);
  return job ? rows.filter(({ table, rowId }) => table === 'Removal' && rowId === job.rowId) : rows;
}
