import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { within } from '#device/breathe';
import { current } from '#session/current';
import { events } from '#session/events';
import { enqueue } from '../engine/queue';
import { createRun } from '../engine/run';
import { series } from '../sending/series';
import { resumeFiles } from './fileSeries';

declare module '#session/events' {
  interface AppEvents {
    /** Its user is about to leave the device: who has more to send for him names that, and it is waited for. */
    leaving: (sending: Promise<unknown>) => void;
  }
}

/** Nobody waits long for a silent office. A file that is cut off may stand there twice: the last one begun gets through. */
const PATIENCE = { changes: 5000, files: 10_000, lastFile: 30_000 };

async function sendChanges(): Promise<boolean> {
  const { outcome, isCut } = await enqueue(createRun('ChatSync'));
  return outcome === 'done' && (!isCut || sendChanges());
}

/** Before others get this device, and go on with the user's work: all goes that the office lets devices send by themselves. */
export const sendBeforeLeaving = (): Promise<void> =>
  spinner.during(async () => {
    if (!current.sync.username || isOffline() || !(await database.countWaiting())) return;
    if (!(await within(PATIENCE.changes, sendChanges(), false))) return;
    const others: Promise<unknown>[] = [];
    events.emit('leaving', (sending) => others.push(sending));
    await within(PATIENCE.changes, Promise.all(others), undefined);
    series.open();
    await within(PATIENCE.lastFile, resumeFiles(Date.now() + PATIENCE.files), undefined);
  });
