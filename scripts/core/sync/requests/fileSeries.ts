import { isOffline } from '#core/view/layers/networkCheck';
import { database } from '#database/database';
import { pause } from '#device/breathe';
import { network } from '#device/network';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { ask } from './ask';

const PAUSE = 200;

/**
 * Goes on with a series of files that was broken off, one after the other, until none waits, one is refused, or the
 * network is gone: nobody has asked for it, so nobody is told.
 */
export async function sendFile(): Promise<boolean> {
  while (bb.get('SyncingFiles')) {
    await pause(PAUSE);
    if (isOffline() || (await ask({ fileSync: true, silent: true })).outcome !== 'done') return false;
  }
  return true;
}

/** After the work has come in, as far as the office allows files on this network. */
export async function resumeFiles(): Promise<void> {
  const allowed = getSetting('SyncFiles').value;
  if (allowed !== 'No') database.logMessage('Syncing Files');
  const isCheap = allowed === 'Wifi' && network.state.value.type === 'wifi';
  if (isCheap || allowed === 'Always' || allowed === 'Yes') await sendFile();
}
