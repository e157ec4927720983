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
  /** The text that was there before the user began to write. */
  opening: string;
}

interface DraftField extends DraftText {
  field: string;
  /** The day on which it was written. */
  day: string;
}

const nameOf = ({ column, rangeEnd, field }: FormEntry): string => [column, rangeEnd, field.text].join(' ');

/** Matches the columns for card numbers, their expiry dates, and passwords. They are never stored in a draft. */
const SECRET_COLUMN = /card(no|num)|cardexp|exp(mm|yy)|passw/i;

/**
 * Whether the text of a field is part of the draft. Only texts are, because typing them takes long. Numbers, times and
 * choices are quickly entered again, and often depend on other fields, which may have changed by then. A text area
 * always counts, also if its text is written in a separate dialog.
 */
function isInDraft({ field }: FormEntry): boolean {
  const { type = 'text', lookup, click, onChange } = field;
  const isText = ['text', 'area', 'email', 'tel'].includes(type) && !isNumeric(field);
  const isTyped = type === 'area' || (!lookup && !click);
  return isText && isTyped && !onChange;
}

/**
 * Whether the user may still write into a field. The office may have changed the record, so that the field is now
 * disabled.
 */
const canBeEdited = ({ field: { disabled, enableable } }: FormEntry): boolean => !disabled || !!enableable;

/**
 * Returns the key under which the draft of a form is stored: the row, the columns, and the `draftKey` of the page. A
 * new row without a `draftKey` has no draft. For a diary entry, the key contains its job, because the office may give
 * the appointment to another customer, whom the draft isn't about.
 */
function draftKeyOf({ table, item, draftKey }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID } = item;
  if (!tableID && !draftKey) return undefined;
  const columns = entries.map(({ column }) => column).join(' ');
  const job = table === 'Diary' ? [textOf(item.rpidnumber)] : [];
  return JSON.stringify([table, textOf(tableID), draftKey, columns, ...job]);
}

/**
 * Returns the text with which a field continues after a draft. If somebody else has changed the stored text in the
 * meantime, their text stays, and a note gets what the user had added below it.
 */
function mergeDraft(storedText: string, { text: draftText, opening: oldText }: DraftText, isNote: boolean): string {
  if (storedText === oldText) return draftText;
  // The same text means that the draft was saved just before the app ended, or that the user has entered it again
  // elsewhere.
  if (!isNote || storedText.trim() === draftText.trim()) return storedText;
  const addedText = draftText.startsWith(oldText) ? draftText.slice(oldText.length) : draftText;
  return [storedText, addedText.trim()].filter(Boolean).join('\n');
}

async function fillInDraft(form: OpenForm, draft: readonly DraftField[]): Promise<void> {
  for (const draftField of draft) {
    const entry = form.entries.find((candidate) => nameOf(candidate) === draftField.field && canBeEdited(candidate));
    const text = entry && mergeDraft(entry.initialText, draftField, entry.field.type === 'area');
    if (!entry || text === entry.initialText) continue;
    entry.isUnlocked.value = true;
    await form.enter(entry, text ?? '');
  }
}

/**
 * Returns the texts of a form that belong into its draft: for each field the last one, unless it is the initial text
 * again.
 */
function getDraftFields(form: OpenForm, day: string): DraftField[] {
  const enteredTexts = form.enteredTexts.value.filter(
    ({ entry }) => isInDraft(entry) && !SECRET_COLUMN.test(entry.column),
  );
  const lastTexts = new Map(enteredTexts.map(({ entry, text }) => [entry, text]));
  return [...lastTexts]
    .filter(([{ initialText }, text]) => text !== initialText)
    .map(([entry, text]) => ({ field: nameOf(entry), text, opening: entry.initialText, day }));
}

/**
 * Fills a form with the texts that the user had entered when the system ended the app. From then on, stores what they
 * enter as a draft, until they save or cancel the form. The row itself doesn't change before they save.
 */
export async function resumeFormDraft(form: OpenForm, description: DynamicModalDescription) {
  const key = draftKeyOf(description, form);
  if (!key) return { forget() {}, pause() {} };
  const drafts = createDraftStore<readonly DraftField[]>('unfinishedForms');
  const today = dates.workDay();
  // The draft of a new row is only used on the same day. On another day, the user begins another new row.
  const draft = drafts.get(key)?.filter(({ day }) => description.item.tableID || day === today);
  await fillInDraft(form, draft ?? []).catch(database.err('Item'));
  const stopStoring = effect(() => {
    const draftFields = getDraftFields(form, today);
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
 * Does the same for a note that is written in a dialog of its own. Returns the text with which the user continues, and
 * the functions that store and delete the draft.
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
