import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { within } from '#device/breathe';
import { current } from '#session/current';
import { enqueue } from '../engine/queue';
import { createRun } from '../engine/run';
import { series } from '../sending/series';
import { resumeFiles } from './fileSeries';

/** A photo takes its time; an office that does not answer holds nobody up for long. */
const PATIENCE = { changes: 5000, files: 15_000 };

async function sendChanges(): Promise<boolean> {
  for (;;) {
    const { outcome, isCut } = await enqueue(createRun('ChatSync', { userDriven: true }));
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
    await within(PATIENCE.files, resumeFiles(), undefined);
  });
