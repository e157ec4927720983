import { effect } from '@preact/signals-core';
import { database } from '#database/database';
import { createDraftStore } from '#session/draftStore';
import { dates } from '#session/formats/dates';
import type { DynamicModalDescription } from './description';
import { isNumeric } from './field';
import type { FormEntry, OpenForm } from './openForm';
import { textOf } from './values';

/** Stored on the device, so the properties can't be renamed. */
interface DraftText {
  text: string;
  /** The text before the user began to write. */
  opening: string;
}

interface DraftField extends DraftText {
  /** From `fieldNameOf`. */
  field: string;
  day: string;
}

const fieldNameOf = ({ column, rangeEnd, field }: FormEntry): string => [column, rangeEnd, field.text].join(' ');

/** Card numbers, their expiry dates and passwords are never stored in a draft. */
const SECRET_COLUMN = /card(no|num)|cardexp|exp(mm|yy)|passw/i;

/**
 * Only typed texts are worth restoring. Numbers, times and choices are quickly entered again, and may depend on other
 * fields, which may have changed by then. The text of a text area may have been written in a separate dialog.
 */
function isInDraft({ field }: FormEntry): boolean {
  const { type = 'text', lookup, click, onChange } = field;
  const isText = ['text', 'area', 'email', 'tel'].includes(type) && !isNumeric(field);
  const isTyped = type === 'area' || (!lookup && !click);
  return isText && isTyped && !onChange;
}

/** Since the draft was stored, the row may have changed, so that the field is now disabled. */
const canBeEdited = ({ field: { disabled, enableable } }: FormEntry): boolean => !disabled || !!enableable;

/**
 * The office may move a diary entry to another customer's job, where the draft must not appear. So the key has the job.
 */
function draftKeyOf({ table, item, draftKey }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID: rowId, rpidnumber: jobNumber } = item;
  const isNewRow = !rowId;
  if (isNewRow && !draftKey) return undefined;
  const columns = entries.map(({ column }) => column).join(' ');
  const jobPart = table === 'Diary' ? [textOf(jobNumber)] : [];
  return JSON.stringify([table, textOf(rowId), draftKey, columns, ...jobPart]);
}

/** If a colleague has changed the stored text since, it stays. In a note, the user's addition is appended to it. */
function mergeDraft(storedText: string, { text: draftText, opening: initialText }: DraftText, isNote: boolean): string {
  const hasStoredTextChanged = storedText !== initialText;
  if (!hasStoredTextChanged) return draftText;
  // The draft may have been saved just before the app ended. Then the stored text already contains it.
  const isDraftSaved = storedText.trim() === draftText.trim();
  if (!isNote || isDraftSaved) return storedText;
  const addedText = draftText.startsWith(initialText) ? draftText.slice(initialText.length) : draftText;
  return [storedText, addedText.trim()].filter(Boolean).join('\n');
}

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

function getDraftFields(form: OpenForm, workDay: string): DraftField[] {
  const enteredTexts = form.enteredTexts.value.filter(
    ({ entry: field }) => isInDraft(field) && !SECRET_COLUMN.test(field.column),
  );
  const lastTexts = new Map(enteredTexts.map(({ entry: field, text }) => [field, text]));
  return [...lastTexts]
    .filter(([{ initialText }, text]) => text !== initialText)
    .map(([field, text]) => ({ field: fieldNameOf(field), text, opening: field.initialText, day: workDay }));
}

/** Fills in the draft, and then stores the entered texts as a draft until `forget` or `pause` is called. */
export async function resumeFormDraft(form: OpenForm, description: DynamicModalDescription) {
  const key = draftKeyOf(description, form);
  if (!key) return { forget() {}, pause() {} };
  const drafts = createDraftStore<readonly DraftField[]>('unfinishedForms');
  const workDay = dates.workDay();
  // The draft of a new row is only used on the same day, because on another day the user wants to add another row.
  const draft = drafts.get(key)?.filter(({ day }) => description.item.tableID || day === workDay);
  await fillInDraft(form, draft ?? []).catch(database.err('Item'));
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

/** For a note that the user writes in a separate dialog. They continue with the returned `text`. */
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
