import { effect } from '@preact/signals-core';
import { database } from '#database/database';
import { current } from '#session/current';
import { unfinishedEntries } from '#session/unfinishedEntries';
import type { DynamicModalDescription } from './description';
import type { Entry, OpenForm } from './openForm';
import { textOf } from './values';

/** `opening` is what the field said before. */
interface Kept {
  field: string;
  text: string;
  opening: string;
}

const nameOf = ({ column, end, field }: Entry): string => [column, end, field.text].join(' ');

const isSecret = ({ column }: Entry): boolean => /card(no|num)|cardexp|exp(mm|yy)|passw/i.test(column);

/**
 * Words are long to type, and nothing follows from them. A figure, a time or a choice is quickly made again, and belongs
 * to what stood beside it then: it isn't kept.
 */
const isWords = ({ field: { type = 'text', lookup, click, onChange, convert } }: Entry): boolean =>
  ['text', 'area', 'email', 'tel'].includes(type) && (type === 'area' || !lookup) && !click && !onChange && !convert;

/** The same form of the same record. A new record has no name of its own; only its screen may give the form one. */
function formName({ table, item, keptAs }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID } = item;
  if (!tableID && !keptAs) return undefined;
  return JSON.stringify([
    table,
    textOf(tableID),
    keptAs,
    entries.map(({ column }) => column).join(' '),
    !tableID && current.removal.tableID,
  ]);
}

/** What somebody else has written meanwhile stays; in a note, the user's own follows beneath it. */
function besideNews({ field, opening }: Entry, { text, opening: before }: Kept): string {
  if (opening === before) return text;
  if (field.type !== 'area') return opening;
  const own = text.startsWith(before) ? text.slice(before.length) : text;
  return [opening, own.trim()].filter(Boolean).join('\n');
}

async function repeat(form: OpenForm, steps: readonly Kept[]): Promise<void> {
  for (const step of steps) {
    const entry = form.entries.find((one) => nameOf(one) === step.field);
    const text = entry && besideNews(entry, step);
    if (entry && text !== entry.opening) await form.enter(entry, text ?? '');
  }
}

/**
 * Fills a form with what the user had entered when the system ended the app, and from then on keeps what he enters.
 * Nothing of it reaches the record before he saves.
 */
export async function resume(form: OpenForm, description: DynamicModalDescription) {
  const name = formName(description, form);
  if (!name) return { forget() {}, pause() {} };
  const kept = unfinishedEntries<readonly Kept[]>('unfinishedForms');
  await repeat(form, kept.get(name) ?? []).catch(database.err('Item'));
  const pause = effect(() => {
    const steps = form.steps.value.filter(({ entry }) => isWords(entry) && !isSecret(entry));
    const words = steps.map(({ entry, text }) => ({ field: nameOf(entry), text, opening: entry.opening }));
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
