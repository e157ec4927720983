import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { within } from '#device/breathe';
import { current } from '#session/current';
import { enqueue } from '../engine/queue';
import { createRun } from '../engine/run';
import { series } from '../sending/series';
import { resumeFiles } from './fileSeries';

/**
 * An office that does not answer holds nobody up for long. A file takes its time, and one that is cut off may stand there twice:
 * it has no mark of its own.
 */
const PATIENCE = { changes: 5000, files: 10_000, lastFile: 30_000 };

async function sendChanges(): Promise<boolean> {
  for (;;) {
    const { outcome, isCut } = await enqueue(createRun('ChatSync'));
    if (outcome !== 'done' || !isCut) return outcome === 'done';
  }
}

/**
 * Before the user leaves this device to others, who may go on with his work: all that waits goes, as far as the office lets
 * devices send by themselves.
 */
export const sendBeforeLeaving = (): Promise<void> =>
  spinner.during(async () => {
    if (!current.sync.username || isOffline() || !(await database.countWaiting())) return;
    if (!(await within(PATIENCE.changes, sendChanges(), false))) return;
    series.open();
    const end = Date.now() + PATIENCE.files;
    await within(
      PATIENCE.lastFile,
      resumeFiles(() => Date.now() > end),
      undefined,
    );
  });
