import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { lastRun } from '#core/sync/engine/positions';
import { withReason } from '#core/sync/requests/askedByUser';
import { type Answer, sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { dates } from '#session/formats/dates';
import { daysOf, type Wish } from './ranges';

/** A quarter of an hour in the digits of a token; a new hour makes the gap look longer, which only asks sooner. */
const FRESH = 1_500_000;

export const isReceiving = signal(false);

const isDue = (): boolean => !!lastRun() && Number(dates.toToken()) - Number(lastRun()) > FRESH;

async function ask(wish: Wish, kind: string): Promise<Answer> {
  const answer = await sync.ask({ ...daysOf(wish), username: '', diary: kind, silent: true }, 'alone');
  if (!isOffline()) void sync.finaliseSync();
  return answer;
}

/**
 * Asks the office for the entries of the days on screen, while the user works on. Answers whether they came.
 * Unless he has asked for it himself, he hears nothing of a missing network.
 */
export async function syncReceive(wish: Wish, kind: string, force?: 'Force'): Promise<boolean> {
  if (isReceiving.value || (!force && (isOffline() || !isDue()))) return false;
  isReceiving.value = true;
  try {
    if (!(await navigate.checkConnection(true))) return false;
    const answer = await ask(wish, kind);
    const isDone = answer.outcome === 'done';
    if (force && !isDone) message.popup(withReason('The diary could not be updated', answer), 'long');
    return isDone;
  } finally {
    isReceiving.value = false;
  }
}
