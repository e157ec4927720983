import { navigate } from '#core/navigation/navigate';
import { addReason, confirmJobRefresh, showJobRefreshDone } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { catalogue } from '../catalogue/catalogue';
import { inventoryItems } from '../state/lines';

let isRefreshing = false;

/** Waits for pending writes, so that the user's last change is sent as well. */
const markInventoryForSending = (options: { silent: boolean; allInvent?: boolean }): Promise<void> =>
  inventoryItems.write(() => sync.prepareSyncInventory({ job: current.removal.rnumber, force: true, ...options }));

async function sendAndReceiveJob(): Promise<SyncResult> {
  const { rnumber: jobNumber } = current.removal;
  const eventText = `Products and Objects refreshed with Brantlow for ${jobNumber}`;
  await event.add({ ...event.wrapper(true), level: '1', brief: eventText, details: eventText });
  await markInventoryForSending({ silent: true, allInvent: true });
  await sync.updateSyncStatus(jobNumber, { [jobNumber]: jobNumber });
  const sendResult = await sync.sendPendingChanges({ userDriven: true, rp: jobNumber, silent: true });
  if (sendResult.outcome !== 'done') return sendResult;
  // If the job was new, the server has now replaced its temporary number.
  const { rnumber: latestNumber } = current.removal;
  const fetchResult = await sync.sendRequest({ number: latestNumber, receiveOnly: true, silent: true }, 'withChanges');
  await sync.finaliseSync();
  return fetchResult;
}

async function confirmAndRefresh(): Promise<void> {
  if (!(await confirmJobRefresh()) || !checkNetwork()) return;
  const result = await spinner.showDuring(sendAndReceiveJob);
  await Promise.all([catalogue.load(), inventoryItems.reload()]);
  if (result.outcome === 'done') return void (await showJobRefreshDone());
  const failure = 'An error occurred whilst syncing. This job has not updated in Brantlow.';
  await message.alert(addReason(failure, result), { title: 'Job Not Synced' });
}

/** In asset management, this gives new products the keys that are needed to add items to them. */
export async function refreshJob(): Promise<void> {
  if (isRefreshing) return;
  isRefreshing = true;
  await confirmAndRefresh().finally(() => {
    isRefreshing = false;
  });
}

/** Only marks the inventory for sending. The user starts the synchronisation on the page that this opens. */
export async function syncInventory(question = 'Do you want to jump to the sync screen now?'): Promise<void> {
  if (!(await message.askYesNo(question, { title: 'Sync Inventory' }))) return;
  await spinner.showDuring(() => markInventoryForSending({ silent: false }));
  await navigate.toPage('sync.html');
}
