import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { within } from '#device/breathe';
import { enqueue } from '../engine/queue';
import { createRun } from '../run/run';
import { wakeFailed } from '../sending/resting';

/** Nobody waits longer in order to leave. */
const PATIENCE = 5000;

async function sendChanges(): Promise<boolean> {
  const { outcome, isCut } = await enqueue(createRun('ChatSync'));
  return outcome === 'done' && (!isCut || sendChanges());
}

/** Before the session ends: what the office lets devices send by themselves goes, but for the files. */
export async function sendBeforeLeaving(): Promise<void> {
  if (isOffline() || !(await database.countWaiting())) return;
  const sending = sendChanges().then((isSent) => isSent && wakeFailed() && sendChanges());
  await spinner.during(() => within(PATIENCE, sending, false));
}
