import { effect } from '@preact/signals-core';
import { database } from '#database/database';
import { createDraftStore } from '#session/draftStore';
import { dates } from '#session/formats/dates';
import type { DynamicModalDescription } from './description';
import { isNumeric } from './field';
import type { FormEntry, OpenForm } from './openForm';
import { textOf } from './values';

/** A text that the user hasn't saved yet. It is stored on the device, so the properties can't be renamed. */
interface DraftText {
  text: string;
  /** The initial text, which was there before the user began to write. */
  opening: string;
}

interface DraftField extends DraftText {
  /** The name of the field, from `fieldNameOf`. */
  field: string;
  /** The day on which it was written. */
  day: string;
}

/** Returns the name under which the draft stores the text of a field. */
const fieldNameOf = ({ column, rangeEnd, field }: FormEntry): string => [column, rangeEnd, field.text].join(' ');

/** Matches the columns for card numbers, their expiry dates, and passwords. They are never stored in a draft. */
const SECRET_COLUMN = /card(no|num)|cardexp|exp(mm|yy)|passw/i;

/**
 * Whether the draft of a form contains a field. Only typed texts are worth restoring, because entering them again takes
 * long. Numbers, times and choices are quickly entered again, and they often depend on other fields, which may have
 * changed by then. A text area is always part of the draft, even if its text is written in a separate dialog.
 */
function isInDraft({ field }: FormEntry): boolean {
  const { type = 'text', lookup, click, onChange } = field;
  const isText = ['text', 'area', 'email', 'tel'].includes(type) && !isNumeric(field);
  const isTyped = type === 'area' || (!lookup && !click);
  return isText && isTyped && !onChange;
}

/**
 * Whether the user can still write into a field when the draft is restored. The row may have changed in the meantime,
 * so that the field is now disabled.
 */
const canBeEdited = ({ field: { disabled, enableable } }: FormEntry): boolean => !disabled || !!enableable;

/**
 * Returns the key under which the draft of a form is stored. It consists of the row, the columns, and the `draftKey` of
 * the page. A new row without a `draftKey` has no draft. For a diary entry, the key also contains the job: if the
 * office moves the entry to another customer's job, the draft must not appear there.
 */
function draftKeyOf({ table, item, draftKey }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID: rowId, rpidnumber: jobNumber } = item;
  const isNewRow = !rowId;
  if (isNewRow && !draftKey) return undefined;
  const columns = entries.map(({ column }) => column).join(' ');
  const jobPart = table === 'Diary' ? [textOf(jobNumber)] : [];
  return JSON.stringify([table, textOf(rowId), draftKey, columns, ...jobPart]);
}

/**
 * Returns the text for a field when the draft of a form is restored. Usually, this is the text of the draft. But if a
 * colleague has changed the stored text since, their text stays. In a note, the user's addition is appended to it.
 */
function mergeDraft(storedText: string, { text: draftText, opening: initialText }: DraftText, isNote: boolean): string {
  const hasStoredTextChanged = storedText !== initialText;
  if (!hasStoredTextChanged) return draftText;
  // The draft may have been saved just before the app ended. Then the stored text already contains it.
  const isDraftSaved = storedText.trim() === draftText.trim();
  if (!isNote || isDraftSaved) return storedText;
  const addedText = draftText.startsWith(initialText) ? draftText.slice(initialText.length) : draftText;
  return [storedText, addedText.trim()].filter(Boolean).join('\n');
}

/** Fills the texts of a draft into the fields of a form, as if the user had typed them again. */
async function fillInDraft(form: OpenForm, draft: readonly DraftField[]): Promise<void> {
  for (const draftField of draft) {
    const formField = form.entries.find(
      (candidate) => fieldNameOf(candidate) === draftField.field && canBeEdited(candidate),
    );
    const isNote = formField?.field.type === 'area';
    const text = formField && mergeDraft(formField.initialText, draftField, isNote);
    if (!formField || text === formField.initialText) continue;
    formField.isUnlocked.value = true;
    await form.enter(formField, text ?? '');
  }
}

/**
 * Returns the texts that have to be stored as the draft of a form: for each field, the last text that the user has
 * entered, the initial text (`opening`), and the day on which it was entered. Leaves out fields that have their initial
 * text again, and secrets such as card numbers.
 */
function getDraftFields(form: OpenForm, workDay: string): DraftField[] {
  const enteredTexts = form.enteredTexts.value.filter(
    ({ entry: field }) => isInDraft(field) && !SECRET_COLUMN.test(field.column),
  );
  const lastTexts = new Map(enteredTexts.map(({ entry: field, text }) => [field, text]));
  return [...lastTexts]
    .filter(([{ initialText }, text]) => text !== initialText)
    .map(([field, text]) => ({ field: fieldNameOf(field), text, opening: field.initialText, day: workDay }));
}

/**
 * Restores the draft of a form: the texts that the user had entered, but not saved, when the app was closed. From then
 * on, stores every entered text as a draft, until the user saves or cancels the form. Storing the draft
 * doesn't change the row itself.
 */
export async function resumeFormDraft(form: OpenForm, description: DynamicModalDescription) {
  const key = draftKeyOf(description, form);
  if (!key) return { forget() {}, pause() {} };
  const drafts = createDraftStore<readonly DraftField[]>('unfinishedForms');
  const workDay = dates.workDay();
  // The draft of a new row is only used on the same day, because on another day the user wants to add another row.
  const draft = drafts.get(key)?.filter(({ day }) => description.item.tableID || day === workDay);
  await fillInDraft(form, draft ?? []).catch(database.err('Item')); // an error is only logged
  const stopStoring = effect(() => {
    const draftFields = getDraftFields(form, workDay);
    if (draftFields.length) drafts.set(key, draftFields);
    else drafts.delete(key);
  });
  return {
    /** Keeps the draft for the next time, but no longer updates it. */
    pause: stopStoring,
    forget() {
      stopStoring();
      drafts.delete(key);
    },
  };
}

/**
 * Restores the draft of a note that the user writes in a separate dialog, so that a long note isn't lost if the app is
 * closed. If a colleague has changed the note since, appends the user's addition to it. Returns the text with which the
 * user continues, and functions that store and delete the draft.
 */
export function resumeNoteDraft(key: string, storedText: string) {
  const drafts = createDraftStore<DraftText>('unfinishedNotes');
  const draft = drafts.get(key);
  const forget = () => drafts.delete(key);
  return {
    text: draft ? mergeDraft(storedText, draft, true) : storedText,
    storeDraft: (text: string) => (text === storedText ? forget() : drafts.set(key, { text, opening: storedText })),
    forget,
  };
}
