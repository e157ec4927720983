import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { lastRun } from '#core/sync/receiving/positions';
import { withReason } from '#core/sync/requests/askedByUser';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { dates } from '#session/formats/dates';
import { listing } from './listing';
import { daysOf } from './ranges';

/** A quarter of an hour in the digits of a token; a new hour makes the gap look longer, which only asks sooner. */
const FRESH = 1_500_000;

export const isReceiving = signal(false);

const isDue = (): boolean => !!lastRun() && Number(dates.toToken()) - Number(lastRun()) > FRESH;

/**
 * Asks the office for the entries of the days on screen, while the user works on. Unless he has asked for it himself, he hears
 * nothing of a missing network.
 */
export async function receive(force?: 'Force'): Promise<void> {
  if (isReceiving.value || (!force && (isOffline() || !isDue()))) return;
  const { wish, kind: diary } = listing;
  isReceiving.value = true;
  try {
    if (!(await navigate.checkConnection(true))) return;
    const answer = await sync.ask({ ...daysOf(wish), username: '', diary, silent: true }, 'alone');
    if (!isOffline()) void sync.finaliseSync();
    if (force && answer.outcome !== 'done') message.popup(withReason('The diary could not be updated', answer), 'long');
  } finally {
    isReceiving.value = false;
  }
}
