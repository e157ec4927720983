import { isOffline } from '#core/view/layers/networkCheck';
import { database } from '#database/database';
import { pause } from '#device/breathe';
import { network } from '#device/network';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { shared } from '#values/turns';
import { NOT_TAKEN } from '../engine/refusals';
import { type Answer, newAnswer } from '../run/answer';
import { series } from '../sending/series';
import { ask } from './ask';

const PAUSE = 200;

/**
 * Sends one file after the other, each by one `send`, until none waits. What the office refuses is named at the end,
 * while the others go on; any other failure ends the series.
 */
export async function sendFiles(send: () => Promise<Answer>): Promise<Answer> {
  let hasRefused = false;
  try {
    do {
      const before = series.countRefused();
      const answer = await send();
      const isRefused = series.countRefused() > before;
      hasRefused ||= isRefused;
      if (answer.outcome !== 'done' && !isRefused) return answer;
    } while (bb.get('SyncingFiles'));
  } finally {
    await series.tellRefused();
  }
  return newAnswer(hasRefused ? { outcome: 'refused', reason: NOT_TAKEN } : { outcome: 'done' });
}

/** Goes on with a series of files that was broken off. Nobody has asked for it, so nobody is told of a lost network. */
export async function sendFile(): Promise<boolean> {
  if (!bb.get('SyncingFiles')) return true;
  const answer = await sendFiles(async () => {
    await pause(PAUSE);
    return isOffline() ? newAnswer({ outcome: 'offline' }) : ask({ fileSync: true, silent: true });
  });
  return answer.outcome === 'done';
}

/** Goes on with what its user has begun to send, once the work has come in and as far as the office allows files on this network. */
export const resumeFiles = shared(async (): Promise<void> => {
  if (!series.isOpen()) return;
  const allowed = getSetting('SyncFiles').value;
  if (allowed !== 'No') database.logMessage('Syncing Files');
  const isCheap = allowed === 'Wifi' && network.state.value.type === 'wifi';
  if (!isCheap && allowed !== 'Always' && allowed !== 'Yes') return;
  series.open();
  await sendFile().catch(database.err('Files'));
});
