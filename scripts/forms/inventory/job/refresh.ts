import { navigate } from '#core/navigation/navigate';
import { addReason, confirmJobRefresh, showJobRefreshDone } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { catalogue } from '../catalogue/catalogue';
import { inventoryLines } from '../state/lines';

let isRefreshing = false;

/**
 * Marks the lines of the job as changed, so that the next synchronisation sends them again. Waits for pending writes,
 * because it saves each line as it has read it.
 */
const queueInventory = (options: { silent: boolean; allInvent?: boolean }): Promise<void> =>
  inventoryLines.write(() => sync.prepareSyncInventory({ job: current.removal.rnumber, force: true, ...options }));

/** Sends the whole job to the office, and then fetches it again. */
async function exchangeJob(): Promise<SyncResult> {
  const job = current.removal.rnumber;
  const brief = `Products and Objects refreshed with Brantlow for ${job}`;
  await event.add({ ...event.wrapper(true), level: '1', brief, details: brief });
  await queueInventory({ silent: true, allInvent: true });
  await sync.updateSyncStatus(job, { [job]: job });
  const sendResult = await sync.sendPendingChanges({ userDriven: true, rp: job, silent: true });
  if (sendResult.outcome !== 'done') return sendResult;
  // Read the number again: if the job was new, the office has only now given it its final number.
  const latestNumber = current.removal.rnumber;
  const fetchResult = await sync.sendRequest({ number: latestNumber, receiveOnly: true, silent: true }, 'withChanges');
  await sync.finaliseSync();
  return fetchResult;
}

async function confirmAndRefresh(): Promise<void> {
  if (!(await confirmJobRefresh()) || !checkNetwork()) return;
  const result = await spinner.showDuring(exchangeJob);
  await Promise.all([catalogue.load(), inventoryLines.reload()]);
  if (result.outcome === 'done') return void (await showJobRefreshDone());
  const failure = 'An error occurred whilst syncing. This job has not updated in Brantlow.';
  await message.alert(addReason(failure, result), { title: 'Job Not Synced' });
}

/**
 * Sends the job to the office and fetches it again, after a confirmation. In asset management, new products get their
 * keys this way, which are needed to add items to them. Does nothing while another refresh is running.
 */
export async function refreshJob(): Promise<void> {
  if (isRefreshing) return;
  isRefreshing = true;
  await confirmAndRefresh().finally(() => {
    isRefreshing = false;
  });
}

/** Prepares the inventory to be sent and opens the page for the synchronisation, after a confirmation. */
export async function syncInventory(question = 'Do you want to jump to the sync screen now?'): Promise<void> {
  if (!(await message.askYesNo(question, { title: 'Sync Inventory' }))) return;
  await spinner.showDuring(() => queueInventory({ silent: false }));
  await navigate.toPage('sync.html');
}
