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

const isUploadActive = (): boolean => !!bb.get('SyncingFiles');

/**
 * Files that the server refuses don't stop the others: the user reads a list of them at the end. Any other failure ends
 * the upload.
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
    } while (isUploadActive()); // until no file is left, or the user cancels
  } finally {
    await fileUpload.showRefused();
  }
  return createSyncResult(hasRefusedFiles ? { outcome: 'refused', reason: FILE_REFUSED_TEXT } : { outcome: 'done' });
}

export async function continueFileUpload(): Promise<boolean> {
  if (!isUploadActive()) return true;
  const result = await sendFiles(async () => {
    await pause(PAUSE_BETWEEN_FILES);
    return isOffline() ? createSyncResult({ outcome: 'offline' }) : sendRequest({ fileSync: true, silent: true });
  });
  return result.outcome === 'done';
}

/** `timers` calls this after successful runs, in case the upload of files was interrupted. */
export const resumeUpload = shareRunningCall(async (): Promise<void> => {
  if (!fileUpload.isUnfinished()) return;
  const allowedNetwork = getSetting('SyncFiles').value;
  if (allowedNetwork !== 'No') database.logMessage('Syncing Files');
  const isAnyNetworkAllowed = allowedNetwork === 'Always' || allowedNetwork === 'Yes';
  const isOnAllowedWifi = allowedNetwork === 'Wifi' && network.state.value.type === 'wifi';
  if (!isAnyNetworkAllowed && !isOnAllowedWifi) return;
  fileUpload.markAsRunning();
  await continueFileUpload().catch(database.err('Files'));
});
