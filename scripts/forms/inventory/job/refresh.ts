import { navigate } from '#core/navigation/navigate';
import { addReason, confirmRefresh, showRefreshDone } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { catalogue } from '../catalogue/catalogue';
import { lines } from '../state/lines';

let isRefreshing = false;

/** In turn: it writes every line again, as it reads them. */
const queueInventory = (options: { silent: boolean; allInvent?: boolean }): Promise<void> =>
  lines.write(() => sync.prepareSyncInventory({ job: current.removal.rnumber, force: true, ...options }));

/** Sends the job to the office and has it come back. */
async function exchange(): Promise<SyncResult> {
  const job = current.removal.rnumber;
  const brief = `Products and Objects refreshed with Brantlow for ${job}`;
  await event.add({ ...event.wrapper(true), level: '1', brief, details: brief });
  await queueInventory({ silent: true, allInvent: true });
  await sync.updateSyncStatus(job, { [job]: job });
  const sent = await sync.sendPendingChanges({ userDriven: true, rp: job, silent: true });
  if (sent.outcome !== 'done') return sent;
  // The office may have given a new job its number just now.
  const number = current.removal.rnumber;
  const answer = await sync.sendRequest({ number, receiveOnly: true, silent: true }, 'withChanges');
  await sync.finaliseSync();
  return answer;
}

async function askAndRefresh(): Promise<void> {
  if (!(await confirmRefresh()) || !checkNetwork()) return;
  const answer = await spinner.showDuring(exchange);
  await Promise.all([catalogue.load(), lines.reload()]);
  if (answer.outcome === 'done') return void (await showRefreshDone());
  const failure = 'An error occurred whilst syncing. This job has not updated in Brantlow.';
  await message.alert(addReason(failure, answer), { title: 'Job Not Synced' });
}

/** Sends the job and fetches it again, with the products that the office has made of it. */
export async function refreshJob(): Promise<void> {
  if (isRefreshing) return;
  isRefreshing = true;
  await askAndRefresh().finally(() => {
    isRefreshing = false;
  });
}

export async function syncInventory(question = 'Do you want to jump to the sync screen now?'): Promise<void> {
  if (!(await message.askYesNo(question, { title: 'Sync Inventory' }))) return;
  await spinner.showDuring(() => queueInventory({ silent: false }));
  await navigate.toPage('sync.html');
}
