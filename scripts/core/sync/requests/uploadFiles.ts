import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import { network } from '#device/network';
import { pause } from '#device/timing';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { shareRunningCall } from '#values/queue';
import { FILE_REFUSED_TEXT } from '../engine/refusals';
import { createSyncResult, type SyncResult } from '../run/syncResult';
import { fileUpload } from '../sending/fileUpload';
import { sendRequest } from './sendRequest';

const PAUSE = 200;

/**
 * Sends one file after the other, each by one `send`, until none waits. What the office refuses is named at the end,
 * while the others go on; any other failure ends the series.
 */
export async function sendFiles(send: () => Promise<SyncResult>): Promise<SyncResult> {
  let hasRefused = false;
  try {
    do {
      const before = fileUpload.countRefused();
      const answer = await send();
      const isRefused = fileUpload.countRefused() > before;
      hasRefused ||= isRefused;
      if (answer.outcome !== 'done' && !isRefused) return answer;
    } while (bb.get('SyncingFiles'));
  } finally {
    await fileUpload.showRefused();
  }
  return createSyncResult(hasRefused ? { outcome: 'refused', reason: FILE_REFUSED_TEXT } : { outcome: 'done' });
}

/** Goes on with a series of files that was broken off. Nobody has asked for it, so nobody is told of a lost network. */
export async function sendFile(): Promise<boolean> {
  if (!bb.get('SyncingFiles')) return true;
  const answer = await sendFiles(async () => {
    await pause(PAUSE);
    return isOffline() ? createSyncResult({ outcome: 'offline' }) : sendRequest({ fileSync: true, silent: true });
  });
  return answer.outcome === 'done';
}

/** Goes on with what its user has begun to send, once the work has come in and as far as the office allows files on this network. */
export const resumeUpload = shareRunningCall(async (): Promise<void> => {
  if (!fileUpload.isUnfinished()) return;
  const allowed = getSetting('SyncFiles').value;
  if (allowed !== 'No') database.logMessage('Syncing Files');
  const isCheap = allowed === 'Wifi' && network.state.value.type === 'wifi';
  if (!isCheap && allowed !== 'Always' && allowed !== 'Yes') return;
  fileUpload.start();
  await sendFile().catch(database.err('Files'));
});
