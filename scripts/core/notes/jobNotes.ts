import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { type DynamicModalField, dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { button, type Command } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { saveNotes } from './saveNotes';

type Field = DynamicModalField<Removal>;

const isWanted = signal(false);
const isAllowed = (): boolean => isSettingOn('JobNotesShowInternal');

/** The customer may be looking on: what the office says about him can be put away. */
export const internalNotes = {
  isAllowed,
  isShown: (): boolean => isAllowed() && isWanted.value,
  show(wanted: boolean): void {
    isWanted.value = wanted;
  },
  command: {
    text: () => (isWanted.value ? ' Hide Internal Notes' : ' Show Internal Notes'),
    visible: isAllowed,
    run() {
      isWanted.value = !isWanted.value;
    },
  } satisfies Command,
};

/** A text area to which phrases of the office can be added. */
const noteField = (text: string, value: Field['value'], filter: string, look = roomy): Field => ({
  text,
  value,
  type: 'area',
  height: look.height,
  group: look.group,
  lookup: { filter, column: 'cdesc', line: 'cdesc', multiple: true, appendType: look.appendType },
});

const roomy = { group: 'Notes', height: '15em', appendType: '\n' };
const compact = { group: 'Other', height: '10em', appendType: ', ' };

const screens = {
  notes: { title: 'Edit Item', look: roomy },
  details: { title: 'Edit Notes', look: compact },
  inventory: { title: 'Notes', look: roomy },
};

type NotesScreen = keyof typeof screens;

function appendFields(screen: NotesScreen): Fields<Removal> {
  const stored = { type: 'area', height: roomy.height, group: roomy.group, disabled: true } as const;
  const hasInternal = screen === 'inventory' || (screen === 'notes' ? internalNotes.isShown() : isAllowed());
  return [
    { ...stored, text: 'Crew', value: 'rsmspecial' },
    noteField('Crew (Append)', 'rsmspecialappend', 'Special Notes'),
    hasInternal && { ...stored, text: 'Internal', value: 'rsmcomments' },
    hasInternal && noteField('Internal (Append)', 'rsmcommentsappend', 'Notes'),
  ];
}

function plainFields(screen: NotesScreen): Fields<Removal> {
  const { look } = screens[screen];
  const hasSwitch = screen === 'inventory' && isAllowed();
  if (hasSwitch) {
    internalNotes.show(true);
    currentVisit().onEnd(() => internalNotes.show(false));
  }
  return [
    noteField('Crew Notes', 'rsmspecial', 'Special Notes', look),
    hasSwitch && { content: () => html`${button(internalNotes.command, 'wide')}` },
    { ...noteField('Internal Notes', 'rsmcomments', 'Notes', look), hidden: () => hasSwitch && !isWanted.value },
  ];
}

/** Opens the notes of the current job, as they are stored now, to be rewritten or only added to. */
export async function editNotes(screen: NotesScreen): Promise<void> {
  const [job] = await currentVisit().throwIfEnded(removal.getByTid(current.removal.tableID));
  if (!job) return;
  const isAppending = getSetting('JobAmendNotes').value.toLowerCase() === 'yes';
  await dynamicModal.open<Removal>({
    title: screens[screen].title,
    table: 'Removal',
    item: job,
    values: isAppending ? appendFields(screen) : plainFields(screen),
    saveOverride: (row, _item, changed) =>
      saveNotes(job, Object.fromEntries(changed.map((column) => [column, row[column]]))),
  });
}
