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
 * The number of works of art and packages of the current job. All other values on the page come from the job itself.
 */
export const jobCounts = createState({ pieces: undefined as Pieces | undefined });

/**
 * Calculates the volume, the weight and the number of items of the current job from the inventory. Repeats this after
 * each sync while the user stays on the page, because the server may have sent other totals.
 */
export function keepJobTotalsUpdated(visit: PageVisit): Promise<void> {
  visit.onEnd(() => (jobCounts.pieces = undefined));
  return visit.loadNowAndAfterSync(async () => {
    const { rnumber: jobNumber, tableID: jobId } = current.removal;
    const [pieces] = await visit.throwIfEnded(Promise.all([readPieces(jobNumber), updateJobTotals(jobId)]));
    jobCounts.pieces = pieces;
    await reloadCurrentJob();
  });
}

/** Returns the button "Edit" of a section. The office can hide it with a setting, such as "JobNotesEditable". */
const createEditCommand = (setting: string, run: () => unknown): Command => ({
  text: 'Edit',
  icon: 'edit',
  visible: () => isSettingOn(setting),
  run,
});

/** The buttons on the page with the details of a job, by the section in which they are shown. */
const commands = {
  information: [
    createEditCommand('JobDetailsEditable', () => editJob('Information')),
    {
      text: 'Inventory',
      icon: 'items',
      visible: () => getSetting('JobInventoryHide').value.toLowerCase() !== 'yes',
      run: () => navigate.toPage('inventory.html'),
    },
  ],
  notes: [createEditCommand('JobNotesEditable', () => editJobNotes('details'))],
  uplift: [createEditCommand('JobAddressesEditable', () => editJob('Uplift'))],
  delivery: [createEditCommand('JobAddressesEditable', () => editJob('Delivery'))],
} satisfies Record<string, Command[]>;

/** The buttons of each section of the page. */
export type SectionCommands = Partial<Record<keyof typeof commands, Command[]>>;

/** The page with the details of the current job. */
export const jobDetailsForm = {
  commands,
  async show({ visit }: PageEvent): Promise<void> {
    print.setPrint('jobDetailsDiv');
    await keepJobTotalsUpdated(visit);
  },
};
