import type { Code } from '#database/rows';
import { getText } from '#session/language/translation';
import { columnText, type PickedRows } from '../lookup/entries';
import { globalLookup } from '../lookup/globalLookup';
import type { FieldLookup, Form, RowValues } from './field';
import type { FormEntry } from './openForm';

/** A field's lookup over rows of any type, with their columns checked: `lookupOver(() => addresses, { column: 'cctype' })`. */
export const createRowLookup = <Row extends object, R = RowValues>(
  rows: () => readonly Row[] | Promise<readonly Row[]>,
  lookup: FieldLookup<R, NoInfer<Row>>,
): FieldLookup<R> => ({ line: lookup.column, ...lookup, rows, isAlternate: true }) as unknown as FieldLookup<R>;

async function ask(lookup: FieldLookup): Promise<PickedRows | undefined> {
  const { filter: kind, column, result = column, translate = false } = lookup;
  const entries = { ...lookup, kind, result, translate, rows: (await lookup.rows?.()) as Code[] | undefined };
  if (lookup.multiple) return globalLookup.pickMany(entries);
  const picked = await globalLookup.pick(entries);
  return picked && { values: [picked.value], rows: [picked.row] };
}

/** Lets the user choose, and answers the field's new text, if there is one. */
export async function openFieldLookup(lookup: FieldLookup, entry: FormEntry, form: Form): Promise<unknown> {
  await lookup.preFunc?.(form, entry.column);
  const { values, rows } = (await ask(lookup)) ?? {};
  if (!values || !rows) return undefined;
  const first = { value: values[0] ?? '', row: rows[0] ?? ({} as Code) };
  if (lookup.func) return lookup.func({ ...first, values, rows }, form, entry.column);
  const texts = rows
    .map((row) => columnText(row, lookup.column))
    .map((text) => (entry.field.getText ? getText(text) : text));
  const separator = lookup.appendType || ', ';
  const kept = lookup.append || lookup.multiple ? entry.text : '';
  const there = kept.split(separator);
  return [kept, ...texts.filter((text) => !there.includes(text))].filter(Boolean).join(separator);
}
