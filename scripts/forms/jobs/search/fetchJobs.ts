import { navigate } from '#core/navigation/navigate';
import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';

/** Says why, if they were not. Without a network he has been told. */
export function showRefreshError(answer: SyncResult): void {
  if (answer.outcome === 'done' || answer.outcome === 'offline') return;
  message.popup(addReason('The jobs could not be refreshed.', answer), 'long');
}

/** Asks the office for the jobs from one ISO date to another, and answers whether they came. */
export async function fetchJobs(start: string, end: string): Promise<boolean> {
  if (!(await navigate.checkConnection(true))) return false;
  const answer = await sync.sendRequest({ start, end }, 'alone');
  await sync.finaliseSync();
  showRefreshError(answer);
  return answer.outcome === 'done';
}
