import { effect } from '@preact/signals-core';
import { database } from '#database/database';
import { current } from '#session/current';
import { unfinishedEntries } from '#session/unfinishedEntries';
import type { DynamicModalDescription } from './description';
import { isClock } from './field';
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
 * The same form of the same record. A new record has no name but the job and what the form proposes for it, whatever the
 * time; a form that stores none is known only by what its screen says.
 */
function formName({ table, item, keptAs }: DynamicModalDescription, { entries }: OpenForm): string | undefined {
  const { tableID } = item;
  if (!tableID && !table && !keptAs) return undefined;
  const isTimeless = ({ field }: Entry) => !isClock(field) && field.type !== 'date';
  const isNew = !tableID && !keptAs;
  return JSON.stringify([
    table,
    textOf(tableID),
    keptAs,
    entries.map(({ column }) => column).join(' '),
    !tableID && table !== 'Removal' && current.removal.tableID,
    isNew && entries.filter(isTimeless).map(({ opening }) => opening),
  ]);
}

/** What somebody else has written into a note meanwhile stays, above the user's own. */
function besideNews({ field, opening }: Entry, { text, opening: before }: Kept): string {
  if (field.type !== 'area' || opening === before) return text;
  const own = text.startsWith(before) ? text.slice(before.length) : text;
  return [opening, own.trim()].filter(Boolean).join('\n');
}

/** Done once more in the user's order: what follows from an entry follows from the record as it is now. */
async function repeat(form: OpenForm, steps: readonly Kept[]): Promise<void> {
  for (const step of steps) {
    const entry = form.entries.find((one) => nameOf(one) === step.field);
    if (entry) await form.enter(entry, besideNews(entry, step));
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
    const steps = form.steps.value.filter(({ entry }) => !isSecret(entry));
    if (steps.length)
      kept.set(
        name,
        steps.map(({ entry, text }) => ({ field: nameOf(entry), text, opening: entry.opening })),
      );
  });
  return {
    pause,
    forget() {
      pause();
      kept.delete(name);
    },
  };
}
