import { within } from '#device/breathe';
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

/** Before the user leaves this device to others: all that waits goes, as far as the office lets devices send by themselves. */
export async function sendBeforeLeaving(): Promise<void> {
  if (!(await within(PATIENCE.changes, sendChanges(), false))) return;
  series.open();
  await within(PATIENCE.files, resumeFiles(), undefined);
}
