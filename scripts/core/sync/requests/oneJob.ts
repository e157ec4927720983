import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { getParameter, getSetting } from '#session/codes';
import { isPartialRefusal, type SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { collapseSyncList } from './collapse';
import { partlySentJobs, sendPendingChanges } from './sendRequest';
import { showSyncError } from './syncDialogs';

interface PrepareOptions {
  /** The number of the job. */
  job?: string;
  /** If false, an alert tells the user if the job has no inventory. */
  silent?: boolean;
  /** Sends the whole inventory again, even if the office's setting doesn't require it. */
  force?: boolean;
  /** Sends estimated and actual items, and not only those that the inventory page shows by default. */
  allInvent?: boolean;
}

/**
 * Saves all inventory items of a job again without changing them. This adds them to the change log, so that the whole
 * inventory is sent with the next request.
 */
async function addInventoryToChangeLog({ job: jobNumber, silent, allInvent }: PrepareOptions): Promise<void> {
  // The first letter of the setting is "E" for estimated or "A" for actual items.
  const inventoryType = allInvent ? 'All' : getSetting('InventoryDefaultType').value[0] || 'E';
  const items = await remcost.get({
    rp: jobNumber,
    type: 'Furniture,Packing',
    reminvent: 'Y',
    autocreate: 'N', // no materials that the app has calculated from other items
    estAct: inventoryType,
  });
  if (items.length) await remcost.save(items);
  else if (silent === false) void message.alert('This job has no inventory to sync.', { title: 'No Inventory' });
}

/**
 * Prepares the change log before the changes of a job are sent. Some offices want the whole inventory each time, so all
 * items are added to the log again. But if an earlier request has sent only a part of the changes, the items aren't
 * added. Otherwise, on a slow network, the upload of a long inventory would begin from the start each time, and never
 * be complete.
 */
export async function prepareSyncInventory(options?: PrepareOptions): Promise<void> {
  if (!options) return;
  const { job: jobNumber, force } = options;
  // The empty text stands for a request that sends the changes of all jobs.
  const isPartlySent = partlySentJobs.has(jobNumber ?? '') || partlySentJobs.has('');
  const isWholeInventoryRequired = getSetting('SyncFullInventory').check('yes') && !isPartlySent;
  if (jobNumber && (force || isWholeInventoryRequired)) await addInventoryToChangeLog(options);
  // Remove entries that would be sent twice.
  await collapseSyncList();
}

/**
 * Changes the status of jobs from "I" (inquiry) to "P" (pending) when they are sent, if the office wants that.
 * `jobsToSync` has the jobs by their number. If a `jobNumber` is given, only this job is changed.
 */
export async function updateSyncStatus(jobNumber: string, jobsToSync: Record<string, unknown>): Promise<void> {
  const isStatusUpdated = getParameter('StopStatusUpdate').toLowerCase() === 'n';
  if (!isStatusUpdated) return;
  const sentNumbers = Object.keys(jobsToSync).filter((number) => !jobNumber || number === jobNumber);
  const inquiries = await removal.get([
    { name: 'rnumber', op: 'in', val: sentNumbers },
    { name: 'rstatus', op: 'eq', val: 'I' },
  ]);
  if (inquiries.length) await removal.save(inquiries.map(({ tableID }) => ({ tableID, rstatus: 'P' })));
  database.logMessage('Statuses Updated');
}

/** The server has refused some of the changes, and the user has read which and why. All others were sent. */
export class PartlyRefusedError extends Error {
  override readonly name = 'HeldBackError';
}

/**
 * Sends a request that the user has started, with their pending changes. This may take several requests. After a
 * failure, shows the reason to the user and rejects. `onBeforeRequest` is called before each request, and can stop the
 * exchange by throwing an error.
 */
export async function syncGet(request: SyncRequest, onBeforeRequest?: () => void): Promise<SyncResult> {
  const result = await sendPendingChanges(request, onBeforeRequest);
  if (result.outcome === 'done') return result;
  showSyncError(result);
  throw isPartialRefusal(result) ? new PartlyRefusedError(result.reason) : new Error(result.reason);
}

/**
 * Sends all pending changes of one job, except its files. Rejects if any step fails. After a success, calls `onDone`
 * and returns its result.
 */
export async function sendOneJob<T>(jobNumber: string, onDone?: () => T): Promise<Awaited<T> | undefined> {
  await prepareSyncInventory({ job: jobNumber, silent: true, force: false });
  await updateSyncStatus(jobNumber, { [jobNumber]: jobNumber }); // an inquiry becomes a pending job
  // Sends the changes of the job (`rp`). If this fails, the user reads the reason.
  await syncGet({
    silent: true,
    userDriven: true,
    rp: jobNumber,
    sendOnly: getSetting('SendOnlyOnSend').value, // "Yes" if the server shouldn't send any updates
  });
  return await onDone?.();
}
