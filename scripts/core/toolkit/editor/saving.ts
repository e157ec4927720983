import { batch } from '@preact/signals-core';
import { applyNoteEdit } from '#core/view/controls/richText';
import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { noticeEditsOfDeletedJob, restoreDeletedRow } from './deletedMeanwhile';
import { DO_NOT_CLOSE, type DynamicModalDescription, type FormOutcome } from './description';
import type { RowValues } from './field';
import type { FormEntry, OpenForm } from './openForm';
import { validateField } from './validation';
import { initialTextOf, keepStoredValues, textOf, toStoredValues } from './values';

function keysOf(table: TableName | undefined, item: RowValues): RowValues {
  if (!table || !item.tableID) return {};
  const keys = ['tableID', ...(database.syncTables[table]?.pk.split(',') ?? [])];
  return Object.fromEntries(keys.filter((key) => item[key]).map((key) => [key, item[key]]));
}

/** Of two fields for one column, the one that the user has changed counts. */
const stored = ({ entries }: OpenForm): FormEntry[] =>
  entries.filter(({ column }) => column).sort((a, b) => Number(a.isChanged) - Number(b.isChanged));

const asEntered = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  toStoredValues(field, column, field.formatted ? applyNoteEdit(textOf(item[column]), text) : text);
const asItWas = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  keepStoredValues(field, column, text, item);

/** Two addresses have fields of the same names: then their heading says which is meant. */
function headingOf({ entries }: OpenForm, place: number): string {
  const isAlone = entries.filter(({ field }) => field.text === entries[place]?.field.text).length === 1;
  const group = !isAlone && entries.findLast(({ field }, at) => at <= place && field.group)?.field.group;
  return group ? `${translate(group)}: ` : '';
}

/** Marks each field with what is wrong with it, and tells the user. */
async function isValid(form: OpenForm, keys: RowValues): Promise<boolean> {
  const row = Object.assign({ ...keys }, ...stored(form).map((entry) => asEntered(entry, form.item)));
  // A mark comes into view when it appears: it has to go first, to do so again.
  for (const entry of form.entries) entry.errorMessage.value = '';
  const problems = await Promise.all(
    form.entries.map(({ inputError, field }) => (inputError ? [inputError] : validateField(field, row))),
  );
  batch(() => {
    for (const [place, entry] of form.entries.entries()) entry.errorMessage.value = problems[place]?.[0] ?? '';
  });
  const params = problems.flatMap((own, place) => own.map((text) => headingOf(form, place) + text)).join('\n    - ');
  if (params) await message.alert('Validation Failed:\n\n    - %1\n', { title: 'Validation Failed', params });
  return !params;
}

/** `preSave` expects some lengths in the user's unit and converts them back: what was left alone is restored after it. */
async function rowOf(
  form: OpenForm,
  keys: RowValues,
  changed: string[],
  { preSave }: DynamicModalDescription,
): Promise<RowValues> {
  const { item } = form;
  const cells = stored(form).map((entry) =>
    entry.isChanged || entry.field.stopOutConvert ? asEntered(entry, item) : asItWas(entry, item),
  );
  const row: RowValues = Object.assign({ ...keys }, ...cells);
  if (!preSave) return row;
  const restored = stored(form).filter((entry) => entry.field.stopOutConvert && !entry.isChanged);
  const known = restored.filter(({ column }) => item[column] !== undefined);
  return {
    ...(await preSave(row, item, changed)),
    ...Object.fromEntries(known.map(({ column }) => [column, item[column]])),
  };
}

/** One line for each change: first the columns that no field shows, then the fields by their labels. */
function changesOf({ item, entries }: OpenForm, row: RowValues): string {
  const place = (column: string) => entries.findIndex((entry) => entry.column === column);
  return Object.keys(item)
    .filter((column) => textOf(row[column]) !== '' && textOf(row[column]) !== textOf(item[column]))
    .sort((a, b) => place(a) - place(b))
    .map((column) => {
      const field = entries[place(column)]?.field;
      // Whoever reads it knows the figures of the form, and not those of another unit.
      const [before, after] = [item, row].map((cells) =>
        field?.convert ? initialTextOf(field, cells) : textOf(cells[column]),
      );
      return before === after ? '' : `${field?.text ?? column} changed from: ${before} to: ${after}\n`;
    })
    .join('');
}

function logChanges(details: string): void {
  const { rnumber } = current.removal;
  const brief = rnumber ? `Item Changed for ${rnumber}` : 'Item Changed';
  if (details) event.add({ ...event.wrapper(true), brief, details, level: '3' }).catch(event.err);
}

/** The item as the database holds it; the one that the form was given may have been prepared for it. */
export async function readStoredRow({ table, item, saveOverride }: DynamicModalDescription): Promise<RowValues> {
  if (!table || !item.tableID || saveOverride) return {};
  const conditions = [{ name: 'tableID', op: 'key', val: textOf(item.tableID) }] as const;
  const [row] = await database.q({ table, conditions }).catch(() => []);
  return { ...row };
}

const isThere = async (table: TableName, { tableID }: RowValues): Promise<boolean> =>
  (await database.findLocalIds(table, 'tableID', [String(tableID)])).size > 0;

/** Of what is left alone here somebody else may know better: the office, or another page of this device. */
async function write(
  table: TableName,
  row: RowValues,
  { item, getDependentRows }: DynamicModalDescription,
  changed: string[],
  before: RowValues,
  stood: RowValues,
): Promise<unknown> {
  const store = async (cells: RowValues) =>
    database.save(table, cells, { dependentRows: await getDependentRows?.({ ...stood, ...cells }, changed) });
  if (!before.tableID || before.tableID !== Number(row.tableID)) return store(row);
  const { _enteredColumns = [], _defaultedColumns } = row as {
    _enteredColumns?: readonly never[];
    _defaultedColumns?: readonly never[];
  };
  const isNew = (column: string) =>
    [...changed, ..._enteredColumns].includes(column) ||
    (row[column] !== before[column] && row[column] !== item[column]);
  const cells = Object.fromEntries(Object.entries(row).filter(([column]) => column in before && isNew(column)));
  if (!Object.keys(cells).length) return undefined;
  if (database.canSync(table) && !(await isThere(table, before))) {
    if (table !== 'Removal') return restoreDeletedRow(table, before, cells);
    return noticeEditsOfDeletedJob(
      textOf(before.rnumber),
      changed.map((column) => textOf(cells[column])),
    );
  }
  return store({ ...keysOf(table, row), ...cells, _enteredColumns, _defaultedColumns });
}

/** Answers nothing when the form has to stay open, and rejects when the write failed. */
export async function saveForm(
  form: OpenForm,
  description: DynamicModalDescription,
  before: Promise<RowValues>,
): Promise<FormOutcome | undefined> {
  const { table, saveOverride } = description;
  await form.waitForWork();
  const keys = keysOf(table, form.item);
  if (!(await isValid(form, keys))) return undefined;
  const changed = [...new Set(stored(form).flatMap((entry) => (entry.isChanged ? entry.column : [])))];
  const row = await rowOf(form, keys, changed, description);
  const details = changesOf(form, row);
  const stood = await readStoredRow(description);
  const result = await (saveOverride
    ? saveOverride(row, form.item, changed)
    : table && write(table, row, description, changed, await before, stood));
  if (result === DO_NOT_CLOSE) return undefined;
  logChanges(details);
  const [id] = [result].flat();
  const saved = { ...row, ...(await readStoredRow(description)), ...(typeof id === 'number' && { tableID: id }) };
  return { status: 'saved', row: saved, changedColumns: changed };
}
