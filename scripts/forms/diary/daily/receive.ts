import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { lastSyncToken } from '#core/sync/receiving/syncTokens';
import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { dates } from '#session/formats/dates';
import { listState } from './entryList';
import { datesToRequest } from './ranges';

/** A quarter of an hour in the digits of a token; a new hour makes the gap look longer, which only asks sooner. */
const FRESH = 1_500_000;

export const isReceiving = signal(false);

const isDue = (): boolean => !!lastSyncToken() && Number(dates.toToken()) - Number(lastSyncToken()) > FRESH;

/**
 * Asks the office for the entries of the days on screen, while the user works on. Unless he has asked for it himself, he hears
 * nothing of a missing network.
 */
export async function receiveEntries(force?: 'Force'): Promise<void> {
  if (isReceiving.value || (!force && (isOffline() || !isDue()))) return;
  const { query, kind: diary } = listState;
  isReceiving.value = true;
  try {
    if (!(await navigate.checkConnection(true))) return;
    const answer = await sync.sendRequest({ ...datesToRequest(query), username: '', diary, silent: true }, 'alone');
    if (!isOffline()) void sync.finaliseSync();
    if (force && answer.outcome !== 'done') message.popup(addReason('The diary could not be updated', answer), 'long');
  } finally {
    isReceiving.value = false;
  }
}
