import { message } from '#core/view/dialogs/message';
import { translate } from '#session/language/translation';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { finaliseSync, sendPendingChanges } from './sendRequest';

export const RESULT_UNKNOWN_TEXT = 'It is not known whether this was done: please check before you try again.';

/**
 * Translates the parts of an alert about a failed request, and joins them. Without a network, the result has no reason,
 * because the user has already read that there is no network.
 */
export const addReason = (
  failure: string,
  { reason }: Pick<SyncResult, 'reason'>,
  ...furtherSentences: string[]
): string => [failure, reason, ...furtherSentences].flatMap((part) => (part ? translate(part) : [])).join('\n\n');

const CHANGES_STAY_TEXT = 'Your changes stay on this device.';

/** Shows nothing if the user has already read the reason, for example because there is no network. */
export function showSyncError(result: SyncResult, failure = ''): void {
  const { outcome, reason, isJobNumberRefused } = result;
  if (outcome === 'offline' || isJobNumberRefused || !(failure || reason)) return;
  const text = addReason(failure, result, outcome === 'unanswered' ? CHANGES_STAY_TEXT : '');
  void message.alert(text, { title: 'Sync Error' });
}

export async function syncAndShowError(request: SyncRequest): Promise<SyncResult> {
  const result = await sendPendingChanges({ ...request, silent: true });
  if (result.outcome === 'done') await finaliseSync();
  else showSyncError(result, 'An error has occurred. Please try again later.');
  return result;
}

export const confirmJobRefresh = (
  question = 'Are you sure you want to refresh this job with Brantlow?',
): Promise<boolean> => message.askYesNo(question, { title: 'Refresh Job?' });

export const showJobRefreshDone = (): Promise<true> =>
  message.alert('The job has been synced back to Brantlow.', { title: 'Job Sync Complete' });
