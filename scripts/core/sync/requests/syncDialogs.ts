import { message } from '#core/view/dialogs/message';
import { translate } from '#session/language/translation';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { finaliseSync, sendPendingChanges } from './sendRequest';

export const RESULT_UNKNOWN_TEXT = 'It is not known whether this was done: please check before you try again.';

/** What the screen says of a failure, with the reason that the office or the network gave. Of "offline" the user has been told. */
export const addReason = (failure: string, { reason }: Pick<SyncResult, 'reason'>, ...more: string[]): string =>
  [failure, reason, ...more].flatMap((part) => (part ? translate(part) : [])).join('\n\n');

const STAY = 'Your changes stay on this device.';

/** Says why the office did not take what was sent to it. The engine has spoken already where it leaves no reason. */
export function showSyncError(answer: SyncResult, failure = ''): void {
  const { outcome, reason, isReasonShown } = answer;
  if (outcome === 'offline' || isReasonShown || !(failure || reason)) return;
  const text = addReason(failure, answer, outcome === 'unanswered' ? STAY : '');
  void message.alert(text, { title: 'Sync Error' });
}

/**
 * A whole exchange that a button has started: it waits behind a running one, sends in as many bursts as it takes, and
 * closes the action. If it was not done, the user knows why.
 */
export async function syncAndShowError(request: SyncRequest): Promise<SyncResult> {
  const answer = await sendPendingChanges({ ...request, silent: true });
  if (answer.outcome === 'done') await finaliseSync();
  else showSyncError(answer, 'An error has occurred. Please try again later.');
  return answer;
}

/** A job is refreshed from its account or from its inventory: they send different things, but speak alike. */
export const confirmRefresh = (
  question = 'Are you sure you want to refresh this job with Brantlow?',
): Promise<boolean> => message.askYesNo(question, { title: 'Refresh Job?' });

export const showRefreshDone = (): Promise<true> =>
  message.alert('The job has been synced back to Brantlow.', { title: 'Job Sync Complete' });
