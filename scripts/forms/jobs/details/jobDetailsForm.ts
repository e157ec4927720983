/*
 * Provides the commands for each section of the job details, and keeps the totals and piece counts
 * of the current job up to date while a page is open. Each run reads the pieces and updates the
 * totals side by side, publishes the counts in jobCounts, and then reloads the current job. The
 * job summary uses the same calculation for its own visit.
 */
import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { editJobNotes } from '#core/notes/jobNotes';
import type { Command } from '#core/view/controls/commands';
import type { PageEvent } from '#core/view/pages/page';
import type { PageVisit } from '#core/view/pages/visit';
import { reloadCurrentJob } from '#records/diary/currentJob';
import type { Pieces } from '#records/jobs/fineArt';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { editJob } from './editJob';
import { readPieces } from './pieces';

/**
 * Undefined until the first calculation has finished, and also if readPieces returns no counts for
 * the job.
 */
export const jobCounts = createState({ pieces: undefined as Pieces | undefined });

/** The totals are also calculated after each sync, because the server may have sent others. */
export function keepJobTotalsUpdated(visit: PageVisit): Promise<void> {
  // Registered before the first load, so that the counts of this job can't appear with the next
  // one.
  visit.onEnd(() => (jobCounts.pieces = undefined));
  return visit.loadNowAndAfterSync(async () => {
    // Read again in each run, because a sync may have replaced the current job in the meantime.
    const { rnumber: jobNumber, tableID: jobId } = current.removal;
    const [pieces] = await visit.throwIfEnded(Promise.all([readPieces(jobNumber), updateJobTotals(jobId)]));
    jobCounts.pieces = pieces;
    // This has to come last: a reload before updateJobTotals has finished would show the old
    // totals.
    await reloadCurrentJob();
  });
}

const createEditCommand = (setting: string, run: () => unknown): Command => ({
  text: 'Edit',
  icon: 'edit',
  visible: () => isSettingOn(setting),
  run,
});

const commands = {
  information: [
    createEditCommand('JobDetailsEditable', () => editJob('Information')),
    {
      text: 'Inventory',
      icon: 'items',
      // Only "yes", in upper or lower case, hides the inventory. With any other value it stays
      // visible.
      visible: () => getSetting('JobInventoryHide').value.toLowerCase() !== 'yes',
      run: () => navigate.toPage('inventory.html'),
    },
  ],
  notes: [createEditCommand('JobNotesEditable', () => editJobNotes('details'))],
  uplift: [createEditCommand('JobAddressesEditable', () => editJob('Uplift'))],
  delivery: [createEditCommand('JobAddressesEditable', () => editJob('Delivery'))],
} satisfies Record<string, Command[]>;

export type SectionCommands = Partial<Record<keyof typeof commands, Command[]>>;

export const jobDetailsForm = {
  commands,
  async show({ visit }: PageEvent): Promise<void> {
    print.setPrint('jobDetailsDiv');
    await keepJobTotalsUpdated(visit);
  },
};
