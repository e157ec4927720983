/*
 * Shows the notes of the current job, with commands to edit them and to switch to the internal
 * notes. The job is reloaded before the form can open, so that the user doesn't start from
 * outdated notes.
 */
import { editJobNotes, internalNotes } from '#core/notes/jobNotes';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import { reloadCurrentJob } from '#records/diary/currentJob';
import { isSettingOn } from '#session/codes';

const isEditable = () => isSettingOn('JobNotesEditable');

const commands: Command[] = [
  { text: 'Edit', icon: 'edit', primary: true, visible: isEditable, run: () => editJobNotes('notes') },
  internalNotes.command,
];

export const jobNotesForm = {
  commands,
  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    await visit.throwIfEnded(reloadCurrentJob());
    // Coming back to the page must not open the form a second time.
    const opensForm = params.isEnabled === 'true' && !isReturn; // a menu of the office can set it
    // Not awaited, so that the page is ready while the form is still open.
    if (opensForm && isEditable()) void attempt('Edit', () => editJobNotes('notes'));
  },
  hide: (): void => internalNotes.show(false),
};
