import { navigate } from '#core/navigation/navigate';
import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';

/** If the device is offline, the user has been told already. */
export function showRefreshError(result: SyncResult): void {
  if (result.outcome === 'done' || result.outcome === 'offline') return;
  message.popup(addReason('The jobs could not be refreshed.', result), 'long');
}

/** `start` and `end` are ISO dates. Pending changes are not sent. */
export async function fetchJobs(start: string, end: string): Promise<boolean> {
  if (!(await navigate.checkConnection(true))) return false;
  const result = await sync.sendRequest({ start, end }, 'alone');
  await sync.finaliseSync();
  showRefreshError(result);
  return result.outcome === 'done';
}
