import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { withTimeout } from '#device/timing';
import { enqueue } from '../engine/queue';
import { REGULAR_SYNC } from '../run/kinds';
import { createRun } from '../run/run';
import { resumeFailedChanges } from '../sending/pausedChanges';

/** In milliseconds. A user who wants to sign out shouldn't have to wait longer, even on a slow network. */
const MAX_WAITING_TIME = 5000;

/** Sends all pending changes except files, in as many requests as it takes. Returns whether all were sent. */
async function sendChanges(): Promise<boolean> {
  const { outcome, needsAnotherRequest } = await enqueue(createRun(REGULAR_SYNC));
  return outcome === 'done' && (!needsAnotherRequest || sendChanges());
}

/**
 * Sends the pending changes before the user signs out, except files. Changes with which the server has failed before
 * are tried once more, because the user may not come back to this device soon. After five seconds, the user can sign
 * out even if not everything was sent.
 */
export async function sendBeforeSignOut(): Promise<void> {
  if (isOffline() || !(await database.countPendingChanges())) return;
  const sending = sendChanges().then((isSent) => isSent && resumeFailedChanges() && sendChanges());
  await spinner.showDuring(() => withTimeout(MAX_WAITING_TIME, sending, false));
}
