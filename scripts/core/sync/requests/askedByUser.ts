import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { translate } from '#session/language/translation';
import { setManualSync } from '../engine/action';
import { results } from '../engine/results';
import type { SyncRequest } from '../wire/request';
import { finaliseSync, get } from './get';

export const NOT_KNOWN =
  'The office did not answer. It is not known whether this was done: please check before you try again.';

/** Says that the office did not do it, with its words if it had any. Without a network the user has been told. */
export function tellNotDone(words = ''): void {
  if (isOffline()) return;
  const parts = ['An error has occurred. Please try again later.', words.replace('FALSE', '').trim()];
  const text = parts.flatMap((part) => (part ? translate(part) : [])).join('\n\n');
  void message.alert(text, { title: 'Sync Error' });
}

/**
 * A whole exchange that a button has started: it waits behind a running one, sends in as many bursts as it takes, and
 * closes the action. Answers whether it was done; if not, the user knows why.
 */
export async function syncForUser(request: SyncRequest): Promise<boolean> {
  do {
    await setManualSync(true, true);
    if (!(await get({ ...request, silent: true }))) {
      tellNotDone(results.getErrorMessage());
      return false;
    }
  } while (!request.receiveOnly && results.getVRepeatSync());
  await finaliseSync();
  return true;
}

/** A job is refreshed from its account or from its inventory: they send different things, but speak alike. */
export const agreesToRefresh = (
  question = 'Are you sure you want to refresh this job with Brantlow?',
): Promise<boolean> => message.agrees(question, { title: 'Refresh Job?' });

export const tellRefreshed = (): Promise<true> =>
  message.alert('The job has been synced back to Brantlow.', { title: 'Job Sync Complete' });
