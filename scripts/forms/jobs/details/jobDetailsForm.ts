import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { editNotes } from '#core/notes/jobNotes';
import type { Command } from '#core/view/controls/commands';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import type { Pieces } from '#records/jobs/fineArt';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { editJob } from './editJob';
import { readPieces } from './pieces';

/** What the job's row doesn't hold. The row itself is the session's, which follows every save and sync. */
export const jobCounts = createState({ pieces: undefined as Pieces | undefined });

/** Brings the figures of the current job up to its inventory, also when the office has sent its own meanwhile. */
export function followJobTotals(visit: Visit): Promise<void> {
  visit.onEnd(() => (jobCounts.pieces = undefined));
  return visit.loadAndFollowSync(async () => {
    const { rnumber, tableID } = current.removal;
    const [pieces] = await visit.throwIfEnded(Promise.all([readPieces(rnumber), updateJobTotals(tableID)]));
    jobCounts.pieces = pieces;
    await reloadCurrentRemoval();
  });
}

const edit = (setting: string, run: () => unknown): Command => ({
  text: 'Edit',
  icon: 'edit',
  visible: () => isSettingOn(setting),
  run,
});

const commands = {
  information: [
    edit('JobDetailsEditable', () => editJob('Information')),
    {
      text: 'Inventory',
      icon: 'items',
      visible: () => getSetting('JobInventoryHide').value.toLowerCase() !== 'yes',
      run: () => navigate.toPage('inventory.html'),
    },
  ],
  notes: [edit('JobNotesEditable', () => editNotes('details'))],
  uplift: [edit('JobAddressesEditable', () => editJob('Uplift'))],
  delivery: [edit('JobAddressesEditable', () => editJob('Delivery'))],
} satisfies Record<string, Command[]>;

export type SectionCommands = Partial<Record<keyof typeof commands, Command[]>>;

export const jobDetailsForm = {
  commands,
  async show({ visit }: PageEvent): Promise<void> {
    print.setPrint('jobDetailsDiv');
    await followJobTotals(visit);
  },
};
