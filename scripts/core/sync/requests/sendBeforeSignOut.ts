import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { withTimeout } from '#device/timing';
import { enqueue } from '../engine/queue';
import { REGULAR_SYNC } from '../run/kinds';
import { createRun } from '../run/run';
import { resumeFailedChanges } from '../sending/pausedChanges';

const MAX_WAITING_TIME = 5000;

async function sendChanges(): Promise<boolean> {
  const { outcome, needsAnotherRequest } = await enqueue(createRun(REGULAR_SYNC));
  return outcome === 'done' && (!needsAnotherRequest || sendChanges());
}

/**
 * Doesn't send files. Changes with which the server has crashed are tried once more, because the user may not return to
 * this device soon. After five seconds, the user can sign out even if not everything was sent.
 */
export async function sendBeforeSignOut(): Promise<void> {
  if (isOffline() || !(await database.countPendingChanges())) return;
  const sending = sendChanges().then((isSent) => isSent && resumeFailedChanges() && sendChanges());
  await spinner.showDuring(() => withTimeout(MAX_WAITING_TIME, sending, false));
}
