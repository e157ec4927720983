import { confirmRefresh, showRefreshDone, syncAndShowError } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { custinvd } from '#records/account/custinvd';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { account, loadAccount } from '../accountList';

/**
 * The number under which the office knows a job. One that was made on the device is sent first, and gets its number by
 * that. Nothing when this failed; the user has been told.
 */
export async function ensureOfficeNumber(job: string): Promise<string | undefined> {
  const isKnown =
    !(await removal.isNeverSent(job)) || (await syncAndShowError({ userDriven: true, rp: job })).outcome === 'done';
  return isKnown ? latestJobNumber(job) : undefined;
}

/** The office prices what it is sent, so lines that it knows already are logged as changed. */
async function resend(job: string, listed: ReadonlySet<number>): Promise<void> {
  const lines = (await custinvd.getByRp(job)).filter(({ tableID }) => listed.has(tableID));
  if (lines.length) await custinvd.save(lines);
}

/** Nothing when it failed; the user has been told. */
async function exchange(number: string, listed: ReadonlySet<number>): Promise<SyncResult | undefined> {
  const job = await ensureOfficeNumber(number);
  if (!job || (await syncAndShowError({ number: job, receiveOnly: true })).outcome !== 'done') return undefined;
  await sync.prepareSyncInventory({ job, silent: true, force: false });
  await sync.updateSyncStatus(job, { [job]: job });
  await resend(job, listed);
  // The job is named, because in costing there may be no change to send that would name it.
  const answer = await syncAndShowError({ userDriven: true, refreshCharges: true, rp: job, rpidnumber: job });
  return answer.outcome === 'done' ? answer : undefined;
}

async function tellDone(number: string, { reason: notes }: SyncResult): Promise<void> {
  if (notes) void message.alert(notes, { title: 'Notes from Brantlow' });
  else void showRefreshDone();
  const brief = `Charges refreshed with Brantlow for ${number}`;
  await event.add({ ...event.wrapper(true), number, level: '1', brief, details: brief }).catch(event.err);
}

const PRICES_DUE = 'You have charge lines that need to be updated. Do you wish to update these with Brantlow now?';

let isAsking = false;

/** Has the office price the job's charges. It goes on although the screen is left. */
export async function refreshCharges({ isDue = false } = {}): Promise<void> {
  if (isAsking) return;
  const { job, charges } = account;
  isAsking = true;
  const isWanted = await confirmRefresh(isDue ? PRICES_DUE : undefined);
  isAsking = false;
  if (!isWanted) return;
  const answer = await spinner.showDuring(() => exchange(job, new Set(charges.map(({ tableID }) => tableID))));
  await loadAccount();
  if (answer) await tellDone(latestJobNumber(job), answer);
}
