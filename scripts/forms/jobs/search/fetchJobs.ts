import { navigate } from '#core/navigation/navigate';
import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';

/** Tells the user why the jobs weren't refreshed. If the device is offline, they have been told already. */
export function showRefreshError(result: SyncResult): void {
  if (result.outcome === 'done' || result.outcome === 'offline') return;
  message.popup(addReason('The jobs could not be refreshed.', result), 'long');
}

/**
 * Downloads the jobs between two ISO dates from the server, without sending pending changes. Returns whether this was
 * successful. If not, the user is told.
 */
export async function fetchJobs(start: string, end: string): Promise<boolean> {
  if (!(await navigate.checkConnection(true))) return false;
  const result = await sync.sendRequest({ start, end }, 'alone');
  await sync.finaliseSync();
  showRefreshError(result);
  return result.outcome === 'done';
}
