import { signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { DynamicModalField } from '#core/toolkit/editor/field';
import type { Command } from '#core/view/controls/commands';
import type { Removal } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { getSetting } from '#session/codes';
import { current } from '#session/current';

const links = new Map([
  ['Job Details', 'jobDetails.html?settitle=Details'],
  ['Job Summary', 'jobSummary.html?forcetitle=Summary'],
  ['Diary Summary', 'diary.html'],
]);

const linkName = (): string => getSetting('InventoryQuickLink').value.trim();

/** The customer may be reading along. */
const hidesInternal = signal(false);

type Field = DynamicModalField<Removal>;

const note = (text: string, value: keyof Removal, filter?: string): Field => ({
  ...{ text, value, type: 'area', height: '9em', disabled: !filter },
  ...(filter && { lookup: { filter, column: 'cdesc', line: 'cdesc', multiple: true, appendType: '\n' } }),
});

const plainFields = (): Field[] => [
  note('Crew Notes', 'rsmspecial', 'Special Notes'),
  { ...note('Internal Notes', 'rsmcomments', 'Notes'), hidden: () => hidesInternal.value },
];

const appendFields = (): Field[] => [
  { ...note('Crew', 'rsmspecial'), group: 'Notes' },
  note('Crew (Append)', 'rsmspecialappend', 'Special Notes'),
  note('Internal', 'rsmcomments'),
  note('Internal (Append)', 'rsmcommentsappend', 'Notes'),
];

const headings = [
  ['rsmspecial', 'Crew Notes Changed'],
  ['rsmcomments', 'Internal  Notes Changed'],
] as const;

/** Writes only the notes that were changed: the office may have changed the others meanwhile. */
async function saveJobNotes(row: Partial<Removal>, job: Partial<Removal>, changed: (keyof Removal)[]): Promise<void> {
  if (!changed.length) return;
  const notes = Object.fromEntries(changed.map((column) => [column, row[column]]));
  await removal.save({ ...notes, tableID: job.tableID });
  if (current.removal.tableID === job.tableID) current.removal = { ...current.removal, ...notes };
  const changes = headings
    .filter(([column]) => changed.includes(column))
    .map(([column, heading]) => `${heading}\nFrom:\n${job[column]}\nTo:\n${row[column]}`);
  if (!changes.length) return;
  const brief = `Notes Changed for Job ${job.rnumber}`;
  const details = `${brief}\n\n${changes.join('')}`;
  event.add({ ...event.wrapper(), level: '1', brief, details, _bypass: true }).catch(event.err);
}

async function showNotes(): Promise<void> {
  const [job] = await removal.getByRp(current.removal.rnumber);
  if (!job) return;
  const appends = getSetting('JobAmendNotes').check('yes');
  const toggle: Command = {
    text: () => (hidesInternal.value ? 'Show Internal Notes' : 'Hide Internal Notes'),
    shown: !appends && getSetting('JobNotesShowInternal').value === 'Yes',
    run: () => (hidesInternal.value = !hidesInternal.value),
  };
  await dynamicModal.open<Removal>({
    title: 'Notes',
    table: 'Removal',
    item: job,
    values: appends ? appendFields() : plainFields(),
    commands: () => [toggle],
    saveOverride: saveJobNotes,
  });
}

/** The job's notes, or the page that the office has put in their place. */
export const notesCommand: Command = {
  text: () => (links.has(linkName()) ? linkName() : 'Notes'),
  run() {
    const link = links.get(linkName());
    return link ? navigate.toPage(link) : showNotes();
  },
};
