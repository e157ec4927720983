import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { lastRun } from '#core/sync/engine/positions';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { dates } from '#session/formats/dates';
import { daysOf, type Wish } from './ranges';

/** A quarter of an hour in the digits of a token; a new hour makes the gap look longer, which only asks sooner. */
const FRESH = 1_500_000;

export const isReceiving = signal(false);

const isDue = (): boolean => !!lastRun() && Number(dates.toToken()) - Number(lastRun()) > FRESH;

async function ask(wish: Wish, kind: string): Promise<boolean> {
  // Not awaited: the mark goes to whichever request comes next, and that has to be this one.
  void sync.setManualSync(true);
  const isDone = await sync.get(sync.wrapper({ ...daysOf(wish), username: '', diary: kind, silent: true }));
  if (!isOffline()) void sync.finaliseSync();
  return isDone;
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
    const isDone = await ask(wish, kind);
    if (force) message.popup(isDone ? 'The diary is up to date' : 'The diary could not be updated', 'long');
    return isDone;
  } finally {
    isReceiving.value = false;
  }
}
