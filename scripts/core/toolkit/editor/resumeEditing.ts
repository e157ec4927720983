import { effect } from '@preact/signals-core';
import { database } from '#database/database';
import { createDraftStore } from '#session/draftStore';
import { dates } from '#session/formats/dates';
import type { DynamicModalDescription } from './description';
import { isNumeric } from './field';
import type { FormEntry, OpenForm } from './openForm';
import { textOf } from './values';

interface KeptText {
  text: string;
  /** What was there before. */
  opening: string;
}

interface Kept extends KeptText {
  field: string;
  day: string;
}

const nameOf = ({ column, end, field }: FormEntry): string => [column, end, field.text].join(' ');

const isSecret = ({ column }: FormEntry): boolean => /card(no|num)|cardexp|exp(mm|yy)|passw/i.test(column);

/**
 * Words are long to type, and nothing follows from them. A figure, a time or a choice is quickly made again, and belongs
 * to what stood beside it then: it isn't kept. Into an area, also its own window only writes words.
 */
function isWords({ field }: FormEntry): boolean {
  const { type = 'text', lookup, click, onChange } = field;
  const isTyped = ['text', 'area', 'email', 'tel'].includes(type) && !isNumeric(field);
  return isTyped && (type === 'area' || (!lookup && !click)) && !onChange;
}

/** What takes words may have been locked since: the office may have settled it. */
const isOpen = ({ field: { disabled, enableable } }: FormEntry): boolean => !disabled || !!enableable;

/**
 * The same form of the same record. A new record has no name of its own; only its screen may give the form one. The office may
 * have given a visit to another customer: what was written is not meant for him.
 */
function formName({ table, item, draftKey }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID } = item;
  if (!tableID && !draftKey) return undefined;
  const columns = entries.map(({ column }) => column).join(' ');
  const job = table === 'Diary' ? [textOf(item.rpidnumber)] : [];
  return JSON.stringify([table, textOf(tableID), draftKey, columns, ...job]);
}

/** What somebody else has written meanwhile stays; in a note, the user's own follows beneath it. */
function besidePresent(opening: string, { text, opening: before }: KeptText, isNote: boolean): string {
  if (opening === before) return text;
  // It was saved in the app's last moment, or entered once more elsewhere.
  if (!isNote || opening.trim() === text.trim()) return opening;
  const own = text.startsWith(before) ? text.slice(before.length) : text;
  return [opening, own.trim()].filter(Boolean).join('\n');
}

async function fillIn(form: OpenForm, words: readonly Kept[]): Promise<void> {
  for (const kept of words) {
    const entry = form.entries.find((one) => nameOf(one) === kept.field && isOpen(one));
    const text = entry && besidePresent(entry.initialText, kept, entry.field.type === 'area');
    if (!entry || text === entry.initialText) continue;
    entry.isUnlocked.value = true;
    await form.enter(entry, text ?? '');
  }
}

/**
 * Fills a form with what the user had entered when the system ended the app, and from then on keeps what he enters.
 * Nothing of it reaches the record before he saves.
 */
export async function resumeForm(form: OpenForm, description: DynamicModalDescription) {
  const name = formName(description, form);
  if (!name) return { forget() {}, pause() {} };
  const kept = createDraftStore<readonly Kept[]>('unfinishedForms');
  const today = dates.workDay();
  // On another day, another new record is begun.
  const words = kept.get(name)?.filter(({ day }) => description.item.tableID || day === today);
  await fillIn(form, words ?? []).catch(database.err('Item'));
  const pause = effect(() => {
    const steps = form.enteredTexts.value.filter(({ entry }) => isWords(entry) && !isSecret(entry));
    const last = [...new Map(steps.map(({ entry, text }) => [entry, text]))];
    const entered = last.filter(([{ initialText }, text]) => text !== initialText);
    const words = entered.map(([entry, text]) => ({
      field: nameOf(entry),
      text,
      opening: entry.initialText,
      day: today,
    }));
    if (words.length) kept.set(name, words);
    else kept.delete(name);
  });
  return {
    pause,
    forget() {
      pause();
      kept.delete(name);
    },
  };
}

/** The same for a note that has a window of its own. */
export function resumeNote(name: string, opening: string) {
  const kept = createDraftStore<KeptText>('unfinishedNotes');
  const before = kept.get(name);
  const forget = () => kept.delete(name);
  return {
    text: before ? besidePresent(opening, before, true) : opening,
    keep: (text: string) => (text === opening ? forget() : kept.set(name, { text, opening })),
    forget,
  };
}
