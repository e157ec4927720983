import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { withTimeout } from '#device/timing';
import { enqueue } from '../engine/queue';
import { createRun } from '../run/run';
import { resumeFailedChanges } from '../sending/pausedChanges';

/** Nobody waits longer in order to leave. */
const PATIENCE = 5000;

async function sendChanges(): Promise<boolean> {
  const { outcome, needsAnotherRequest } = await enqueue(createRun('ChatSync'));
  return outcome === 'done' && (!needsAnotherRequest || sendChanges());
}

/** Before the session ends: what the office lets devices send by themselves goes, but for the files. */
export async function sendBeforeSignOut(): Promise<void> {
  if (isOffline() || !(await database.countPendingChanges())) return;
  const sending = sendChanges().then((isSent) => isSent && resumeFailedChanges() && sendChanges());
  await spinner.showDuring(() => withTimeout(PATIENCE, sending, false));
}
