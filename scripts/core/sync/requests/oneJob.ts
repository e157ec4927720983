import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { getParameter, getSetting } from '#session/codes';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { collapseSyncList } from './collapse';
import { partlySentJobs, sendPendingChanges } from './sendRequest';
import { showSyncError } from './syncDialogs';

interface PrepareOptions {
  job?: string;
  /** Only false says so when the job has no inventory. */
  silent?: boolean;
  /** Sends the whole inventory again, whatever the settings say. */
  force?: boolean;
  allInvent?: boolean;
}

/** Marks every line of a job's inventory as changed. */
async function queueInventory({ job, silent, allInvent }: PrepareOptions): Promise<void> {
  const mode = allInvent ? 'All' : getSetting('InventoryDefaultType').value[0] || 'E';
  const lines = await remcost.get({
    rp: job,
    type: 'Furniture,Packing',
    reminvent: 'Y',
    autocreate: 'N',
    estAct: mode,
  });
  if (lines.length) await remcost.save(lines);
  else if (silent === false) void message.alert('This job has no inventory to sync.', { title: 'No Inventory' });
}

export async function prepareSyncInventory(options?: PrepareOptions): Promise<void> {
  if (!options) return;
  const { job, force } = options;
  // Queued anew before the rest has gone, a long inventory would never come to an end on a weak network.
  const isWanted =
    getSetting('SyncFullInventory').check('yes') && !partlySentJobs.has(job ?? '') && !partlySentJobs.has('');
  if (job && (force || isWanted)) await queueInventory(options);
  await collapseSyncList();
}

/** Moves the jobs of the list, or the one named, on from "I" to "P" where the company wants that of sent jobs. */
export async function updateSyncStatus(rp: string, jobsToSync: Record<string, unknown>): Promise<void> {
  if (getParameter('StopStatusUpdate').toLowerCase() !== 'n') return;
  const numbers = Object.keys(jobsToSync).filter((number) => !rp || number === rp);
  const jobs = await removal.get([
    { name: 'rnumber', op: 'in', val: numbers },
    { name: 'rstatus', op: 'eq', val: 'I' },
  ]);
  if (jobs.length) await removal.save(jobs.map(({ tableID }) => ({ tableID, rstatus: 'P' })));
  database.logMessage('Statuses Updated');
}

/** The office refused some changes: the user has read which, and why. All else went. */
export class PartlyRefusedError extends Error {
  override readonly name = 'HeldBackError';
}

/** A request of the user's own, in as many bursts as it takes; rejects when the office did not do it, after telling him why. */
export async function syncGet(request: SyncRequest, goOn?: () => void): Promise<SyncResult> {
  const answer = await sendPendingChanges(request, goOn);
  if (answer.outcome === 'done') return answer;
  showSyncError(answer);
  throw answer.isPartlyRefused || answer.isReasonShown
    ? new PartlyRefusedError(answer.reason)
    : new Error(answer.reason);
}

/** Sends all that waits of one job, its files apart. Rejects when any step fails; `done` follows a success only. */
export async function sendOneJob<T>(rp: string, done?: () => T): Promise<Awaited<T> | undefined> {
  await prepareSyncInventory({ job: rp, silent: true, force: false });
  await updateSyncStatus(rp, { [rp]: rp });
  await syncGet({ silent: true, userDriven: true, rp, sendOnly: getSetting('SendOnlyOnSend').value });
  return await done?.();
}
