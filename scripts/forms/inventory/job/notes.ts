import { navigate } from '#core/navigation/navigate';
import { editNotes } from '#core/notes/jobNotes';
import type { Command } from '#core/view/controls/commands';
import { getSetting } from '#session/codes';

const links = new Map([
  ['Job Details', 'jobDetails.html?settitle=Details'],
  ['Job Summary', 'jobSummary.html?forcetitle=Summary'],
  ['Diary Summary', 'diary.html'],
]);

const linkName = (): string => getSetting('InventoryQuickLink').value.trim();

/** The job's notes, or the page that the office has put in their place. */
export const notesCommand: Command = {
  text: () => (links.has(linkName()) ? linkName() : 'Notes'),
  run() {
    const link = links.get(linkName());
    return link ? navigate.toPage(link) : editNotes('inventory');
  },
};
