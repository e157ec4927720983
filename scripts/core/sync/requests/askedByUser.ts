import { message } from '#core/view/layers/message';
import { translate } from '#session/language/translation';
import type { Answer } from '../run/answer';
import type { SyncRequest } from '../wire/request';
import { askAll, finaliseSync } from './ask';

export const NOT_KNOWN = 'It is not known whether this was done: please check before you try again.';

/** What the screen says of a failure, with the reason that the office or the network gave. Of "offline" the user has been told. */
export const withReason = (failure: string, { reason }: Pick<Answer, 'reason'>, ...more: string[]): string =>
  [failure, reason, ...more].flatMap((part) => (part ? translate(part) : [])).join('\n\n');

const STAY = 'Your changes stay on this device.';

/** Says why the office did not take what was sent to it. The engine has spoken already where it leaves no reason. */
export function tellNotSent(answer: Answer, failure = ''): void {
  const { outcome, reason, isTold } = answer;
  if (outcome === 'offline' || isTold || !(failure || reason)) return;
  const text = withReason(failure, answer, outcome === 'unanswered' ? STAY : '');
  void message.alert(text, { title: 'Sync Error' });
}

/**
 * A whole exchange that a button has started: it waits behind a running one, sends in as many bursts as it takes, and
 * closes the action. If it was not done, the user knows why.
 */
export async function syncForUser(request: SyncRequest): Promise<Answer> {
  const answer = await askAll({ ...request, silent: true });
  if (answer.outcome === 'done') await finaliseSync();
  else tellNotSent(answer, 'An error has occurred. Please try again later.');
  return answer;
}

/** A job is refreshed from its account or from its inventory: they send different things, but speak alike. */
export const agreesToRefresh = (
  question = 'Are you sure you want to refresh this job with Brantlow?',
): Promise<boolean> => message.agrees(question, { title: 'Refresh Job?' });

export const tellRefreshed = (): Promise<true> =>
  message.alert('The job has been synced back to Brantlow.', { title: 'Job Sync Complete' });
