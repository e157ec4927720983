import { confirmJobRefresh, showJobRefreshDone, syncAndShowError } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { custinvd } from '#records/account/custinvd';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { accountState, loadAccount } from '../accountList';

/**
 * Returns the number by which the office knows a job. A job that was created on this device only has a temporary
 * number, so it is sent first. Returns undefined if that fails. The user has then read why.
 */
export async function ensureServerJobNumber(jobNumber: string): Promise<string | undefined> {
  const isKnownToOffice =
    !(await removal.isNeverSent(jobNumber)) ||
    (await syncAndShowError({ userDriven: true, rp: jobNumber })).outcome === 'done';
  return isKnownToOffice ? latestJobNumber(jobNumber) : undefined;
}

/**
 * Saves charges without a change, so that they are sent again. The office only calculates prices for charges that it
 * receives.
 */
async function markForSending(jobNumber: string, chargeIds: ReadonlySet<number>): Promise<void> {
  const charges = (await custinvd.getByRp(jobNumber)).filter(({ tableID }) => chargeIds.has(tableID));
  if (charges.length) await custinvd.save(charges);
}

/**
 * Fetches the job from the office, then sends the charges and receives them with their prices. Returns undefined if any
 * of this fails. The user has then read why.
 */
async function exchangeCharges(jobNumber: string, chargeIds: ReadonlySet<number>): Promise<SyncResult | undefined> {
  const job = await ensureServerJobNumber(jobNumber);
  if (!job || (await syncAndShowError({ number: job, receiveOnly: true })).outcome !== 'done') return undefined;
  await sync.prepareSyncInventory({ job, silent: true, force: false });
  await sync.updateSyncStatus(job, { [job]: job });
  await markForSending(job, chargeIds);
  // The request names the job, because a job with cost options may have no change to send that would name it.
  const result = await syncAndShowError({ userDriven: true, refreshCharges: true, rp: job, rpidnumber: job });
  return result.outcome === 'done' ? result : undefined;
}

/** Shows the notes of the office, or else that the refresh is done, and adds it to the event log. */
async function reportSuccess(number: string, { reason: notes }: SyncResult): Promise<void> {
  if (notes) void message.alert(notes, { title: 'Notes from Brantlow' });
  else void showJobRefreshDone();
  const brief = `Charges refreshed with Brantlow for ${number}`;
  await event.add({ ...event.wrapper(true), number, level: '1', brief, details: brief }).catch(event.err);
}

const PRICES_DUE = 'You have charge lines that need to be updated. Do you wish to update these with Brantlow now?';

let isAsking = false;

/**
 * Asks the user whether the office should calculate the charges of the job again, and shows the new prices. This
 * continues if the user leaves the page. With `isDue`, the question says that prices are missing.
 */
export async function refreshCharges({ isDue = false } = {}): Promise<void> {
  if (isAsking) return;
  const { job, charges } = accountState;
  isAsking = true;
  const isConfirmed = await confirmJobRefresh(isDue ? PRICES_DUE : undefined);
  isAsking = false;
  if (!isConfirmed) return;
  const chargeIds = new Set(charges.map(({ tableID }) => tableID));
  const result = await spinner.showDuring(() => exchangeCharges(job, chargeIds));
  await loadAccount();
  if (result) await reportSuccess(latestJobNumber(job), result);
}
