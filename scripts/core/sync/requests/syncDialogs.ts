import { message } from '#core/view/dialogs/message';
import { translate } from '#session/language/translation';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { finaliseSync, sendPendingChanges } from './sendRequest';

export const RESULT_UNKNOWN_TEXT = 'It is not known whether this was done: please check before you try again.';

/**
 * Returns the text of an alert about a request that has failed: what couldn't be done (`failure`), then the reason,
 * then further sentences. Without a network, the result has no reason, because the user has already read that there is
 * no network.
 */
export const addReason = (
  failure: string,
  { reason }: Pick<SyncResult, 'reason'>,
  ...furtherSentences: string[]
): string => [failure, reason, ...furtherSentences].flatMap((part) => (part ? translate(part) : [])).join('\n\n');

const CHANGES_STAY_TEXT = 'Your changes stay on this device.';

/**
 * Shows an alert that says why the server hasn't stored the changes. Shows nothing if the user has already read the
 * reason, for example because there is no network.
 */
export function showSyncError(result: SyncResult, failure = ''): void {
  const { outcome, reason, isJobNumberRefused } = result;
  if (outcome === 'offline' || isJobNumberRefused || !(failure || reason)) return;
  const text = addReason(failure, result, outcome === 'unanswered' ? CHANGES_STAY_TEXT : '');
  void message.alert(text, { title: 'Sync Error' });
}

/**
 * Synchronises because the user has tapped a button, in as many requests as it takes. Waits in the queue if another
 * sync run is active. After a failure, shows the reason to the user.
 */
export async function syncAndShowError(request: SyncRequest): Promise<SyncResult> {
  const result = await sendPendingChanges({ ...request, silent: true });
  if (result.outcome === 'done') await finaliseSync();
  else showSyncError(result, 'An error has occurred. Please try again later.');
  return result;
}

/** Asks for confirmation before a job is refreshed. The account page and the inventory page use the same texts. */
export const confirmJobRefresh = (
  question = 'Are you sure you want to refresh this job with Brantlow?',
): Promise<boolean> => message.askYesNo(question, { title: 'Refresh Job?' });

export const showJobRefreshDone = (): Promise<true> =>
  message.alert('The job has been synced back to Brantlow.', { title: 'Job Sync Complete' });
