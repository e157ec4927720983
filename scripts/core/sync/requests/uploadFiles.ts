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

const PAUSE_BETWEEN_FILES = 200;

/**
 * Sends all pending files, such as photos, one after the other. `sendNextFile` sends one of them. Files that the office
 * refuses don't stop the others: the user reads a list of them at the end. Any other failure ends the upload.
 */
export async function sendFiles(sendNextFile: () => Promise<SyncResult>): Promise<SyncResult> {
  let hasRefusedFiles = false;
  try {
    do {
      const refusedBefore = fileUpload.countRefused();
      const result = await sendNextFile();
      const isRefused = fileUpload.countRefused() > refusedBefore;
      hasRefusedFiles ||= isRefused;
      if (result.outcome !== 'done' && !isRefused) return result;
    } while (bb.get('SyncingFiles'));
  } finally {
    await fileUpload.showRefused();
  }
  return createSyncResult(hasRefusedFiles ? { outcome: 'refused', reason: FILE_REFUSED_TEXT } : { outcome: 'done' });
}

/**
 * Continues an upload of files that was interrupted. Returns whether all files were sent. The user hasn't started this,
 * so they aren't told if there is no network.
 */
export async function sendFile(): Promise<boolean> {
  if (!bb.get('SyncingFiles')) return true;
  const result = await sendFiles(async () => {
    await pause(PAUSE_BETWEEN_FILES);
    return isOffline() ? createSyncResult({ outcome: 'offline' }) : sendRequest({ fileSync: true, silent: true });
  });
  return result.outcome === 'done';
}

/**
 * Continues an upload of files that the user has started and that was interrupted. The office's setting "SyncFiles"
 * says whether that is allowed on any network or only on Wi-Fi.
 */
export const resumeUpload = shareRunningCall(async (): Promise<void> => {
  if (!fileUpload.isUnfinished()) return;
  const allowedNetwork = getSetting('SyncFiles').value;
  if (allowedNetwork !== 'No') database.logMessage('Syncing Files');
  const isOnAllowedWifi = allowedNetwork === 'Wifi' && network.state.value.type === 'wifi';
  if (!isOnAllowedWifi && allowedNetwork !== 'Always' && allowedNetwork !== 'Yes') return;
  fileUpload.start();
  await sendFile().catch(database.err('Files'));
});
