import { syncForUser } from '#core/sync/requests/askedByUser';
import { presentNumber } from '#database/reading/jobNumbers';
import { removal } from '#records/jobs/removal';

/**
 * The number under which the office knows a job. One that was made on the device is sent first, and gets its number by
 * that. Nothing when this failed; the user has been told.
 */
export async function numberAtOffice(job: string): Promise<string | undefined> {
  const isKnown = !(await removal.isNew(job)) || (await syncForUser({ userDriven: true, rp: job })).outcome === 'done';
  return isKnown ? presentNumber(job) : undefined;
}
