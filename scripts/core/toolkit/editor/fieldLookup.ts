import type { Code } from '#database/rows';
import { getText } from '#session/language/translation';
import { cell, type LookupEntries, type Picked, type PickedMany } from '../lookup/entries';
import { globalLookup } from '../lookup/globalLookup';
import type { Cells, ColumnOf, Form } from './field';
import type { Entry } from './openForm';

/** The first choice, and all of them. */
export type Chosen<Row> = Picked<Row> & PickedMany<Row>;

export interface FieldLookup<R = Cells, Row extends object = Code> extends Omit<LookupEntries<Row>, 'kind' | 'rows'> {
  /** The kind of code, or several with commas. */
  filter?: string;
  /** Own rows in place of the kind's codes, fetched at each tap. For rows that are no codes, see `lookupOver`. */
  rows?(): readonly Partial<Row>[] | Promise<readonly Partial<Row>[]>;
  /** The column of the chosen row that goes into the field. */
  column: ColumnOf<Row>;
  /** Several rows are chosen at once, and added to what the field holds. */
  multiple?: boolean;
  append?: boolean;
  /** What stands between the texts; ", " when left out. */
  appendType?: string;
  /** Runs before the lookup opens. */
  preFunc?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Takes the choice in place of the field. A text that it answers goes into the field. */
  func?(chosen: Chosen<Row>, form: Form<R>, column: ColumnOf<R>): unknown;
}

/** A field's lookup over rows of any type, with their columns checked: `lookupOver(() => addresses, { column: 'cctype' })`. */
export const lookupOver = <Row extends object, R = Cells>(
  rows: () => readonly Row[] | Promise<readonly Row[]>,
  lookup: FieldLookup<R, NoInfer<Row>>,
): FieldLookup<R> => ({ line: lookup.column, ...lookup, rows, isAlternate: true }) as unknown as FieldLookup<R>;

async function ask(lookup: FieldLookup): Promise<PickedMany | undefined> {
  const { filter: kind, column, result = column, translate = false } = lookup;
  const entries = { ...lookup, kind, result, translate, rows: (await lookup.rows?.()) as Code[] | undefined };
  if (lookup.multiple) return globalLookup.pickMany(entries);
  const picked = await globalLookup.pick(entries);
  return picked && { values: [picked.value], rows: [picked.row] };
}

/** Lets the user choose, and answers the field's new text, if there is one. */
export async function lookUp(lookup: FieldLookup, entry: Entry, form: Form): Promise<unknown> {
  await lookup.preFunc?.(form, entry.column);
  const { values, rows } = (await ask(lookup)) ?? {};
  if (!values || !rows) return undefined;
  const first = { value: values[0] ?? '', row: rows[0] ?? ({} as Code) };
  if (lookup.func) return lookup.func({ ...first, values, rows }, form, entry.column);
  const texts = rows.map((row) => cell(row, lookup.column)).map((text) => (entry.field.getText ? getText(text) : text));
  const kept = lookup.append || lookup.multiple ? entry.text : '';
  return [kept, ...texts].filter(Boolean).join(lookup.appendType || ', ');
}
