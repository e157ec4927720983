import { batch } from '@preact/signals-core';
import { applyNoteEdit } from '#core/view/controls/richText';
import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { reportEditsOfDeletedJob, restoreDeletedRow } from './deletedMeanwhile';
import { DO_NOT_CLOSE, type DynamicModalDescription, type FormOutcome } from './description';
import type { RowValues } from './field';
import type { FormEntry, OpenForm } from './openForm';
import { validateField } from './validation';
import { initialTextOf, keepStoredValues, textOf, toStoredValues } from './values';

/** Returns the columns that identify a stored row, with their values. A new row has none. */
function keysOf(table: TableName | undefined, item: RowValues): RowValues {
  if (!table || !item.tableID) return {};
  const keys = ['tableID', ...(database.syncTables[table]?.pk.split(',') ?? [])];
  return Object.fromEntries(keys.filter((key) => item[key]).map((key) => [key, item[key]]));
}

/**
 * Returns the fields that are stored. Those that the user has changed come last, because a later field replaces an
 * earlier one with the same column.
 */
const getStoredEntries = ({ entries }: OpenForm): FormEntry[] =>
  entries.filter(({ column }) => column).sort((a, b) => Number(a.isChanged) - Number(b.isChanged));

/** Returns the columns and values to store for a field that the user has changed. */
const toChangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  toStoredValues(field, column, field.formatted ? applyNoteEdit(textOf(item[column]), text) : text);
/** Returns the columns and values to store for a field that the user has left alone. */
const toUnchangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  keepStoredValues(field, column, text, item);

/**
 * Returns the heading above a field if another field has the same label, such as "Origin: " if there are two addresses.
 * The user then knows which field an error message means.
 */
function headingOf({ entries }: OpenForm, index: number): string {
  const hasUniqueLabel = entries.filter(({ field }) => field.text === entries[index]?.field.text).length === 1;
  if (hasUniqueLabel) return '';
  const heading = entries.findLast(({ field }, other) => other <= index && field.group)?.field.group;
  return heading ? `${translate(heading)}: ` : '';
}

/** Checks all fields. Shows each error below its field, and all of them in a message. */
async function validateForm(form: OpenForm, keys: RowValues): Promise<boolean> {
  const storedValues = getStoredEntries(form).map((entry) => toChangedValues(entry, form.item));
  const row = Object.assign({ ...keys }, ...storedValues);
  // The form scrolls to an error when it appears. So the old errors have to disappear first.
  for (const entry of form.entries) entry.errorMessage.value = '';
  const errors = await Promise.all(
    form.entries.map(({ inputError, field }) => (inputError ? [inputError] : validateField(field, row))),
  );
  batch(() => {
    for (const [index, entry] of form.entries.entries()) entry.errorMessage.value = errors[index]?.[0] ?? '';
  });
  const params = errors
    .flatMap((fieldErrors, index) => fieldErrors.map((error) => headingOf(form, index) + error))
    .join('\n    - ');
  if (params) await message.alert('Validation Failed:\n\n    - %1\n', { title: 'Validation Failed', params });
  return !params;
}

/**
 * Returns the row as it should be stored. Values that the user hasn't changed stay exactly as they were. `preSave`
 * expects the values of some fields in the user's unit, and converts them. If such a field wasn't changed, its old
 * value is restored.
 */
async function createRow(
  form: OpenForm,
  keys: RowValues,
  changedColumns: string[],
  { preSave }: DynamicModalDescription,
): Promise<RowValues> {
  const { item } = form;
  const entries = getStoredEntries(form);
  const values = entries.map((entry) =>
    entry.isChanged || entry.field.stopOutConvert ? toChangedValues(entry, item) : toUnchangedValues(entry, item),
  );
  const row: RowValues = Object.assign({ ...keys }, ...values);
  if (!preSave) return row;
  const entriesToRestore = entries.filter(
    ({ field, isChanged, column }) => field.stopOutConvert && !isChanged && item[column] !== undefined,
  );
  return {
    ...(await preSave(row, item, changedColumns)),
    ...Object.fromEntries(entriesToRestore.map(({ column }) => [column, item[column]])),
  };
}

/**
 * Describes the changes of a row for the log, with a line for each column. Columns without a field come first, and then
 * the fields in their order.
 */
function describeChanges({ item, entries }: OpenForm, row: RowValues): string {
  const indexOf = (column: string) => entries.findIndex((entry) => entry.column === column);
  return Object.keys(item)
    .filter((column) => textOf(row[column]) !== '' && textOf(row[column]) !== textOf(item[column]))
    .sort((a, b) => indexOf(a) - indexOf(b))
    .map((column) => {
      const field = entries[indexOf(column)]?.field;
      // Whoever reads the log knows the numbers in the unit of the form, not in the unit in which they are stored.
      const displayText = (values: RowValues) =>
        field?.convert ? initialTextOf(field, values) : textOf(values[column]);
      const before = displayText(item);
      const after = displayText(row);
      return before === after ? '' : `${field?.text ?? column} changed from: ${before} to: ${after}\n`;
    })
    .join('');
}

function logChanges(details: string): void {
  const { rnumber } = current.removal;
  const brief = rnumber ? `Item Changed for ${rnumber}` : 'Item Changed';
  if (details) event.add({ ...event.wrapper(true), brief, details, level: '3' }).catch(event.err);
}

/**
 * Reads the row of a form from the database. The `item` of the form may differ from it, because the page may have
 * prepared it. Returns an empty object for a new row, and for a form that saves by itself.
 */
export async function readStoredRow({ table, item, saveOverride }: DynamicModalDescription): Promise<RowValues> {
  if (!table || !item.tableID || saveOverride) return {};
  const conditions = [{ name: 'tableID', op: 'key', val: textOf(item.tableID) }] as const;
  const [row] = await database.q({ table, conditions }).catch(() => []);
  return { ...row };
}

const isStored = async (table: TableName, { tableID }: RowValues): Promise<boolean> =>
  (await database.findLocalIds(table, 'tableID', [String(tableID)])).size > 0;

interface RowToStore {
  table: TableName;
  row: RowValues;
  changedColumns: string[];
  /** The row as it was in the database when the form opened. Empty for a new row. */
  rowAtOpening: RowValues;
  /** The row as it is in the database now. */
  currentRow: RowValues;
}

/**
 * Stores the row of a form. Of an existing row, only stores what has changed in the form, because the office or another
 * page may have changed the rest in the meantime. If the row was deleted in the meantime, it is created again.
 */
async function storeRow(
  { table, row, changedColumns, rowAtOpening, currentRow }: RowToStore,
  { item, getDependentRows }: DynamicModalDescription,
): Promise<unknown> {
  const store = async (values: RowValues) =>
    database.save(table, values, {
      dependentRows: await getDependentRows?.({ ...currentRow, ...values }, changedColumns),
    });
  const isExistingRow = rowAtOpening.tableID && rowAtOpening.tableID === Number(row.tableID);
  if (!isExistingRow) return store(row);
  const { _enteredColumns = [], _defaultedColumns } = row as {
    _enteredColumns?: readonly never[];
    _defaultedColumns?: readonly never[];
  };
  const hasChanged = (column: string) =>
    [...changedColumns, ..._enteredColumns].includes(column) ||
    (row[column] !== rowAtOpening[column] && row[column] !== item[column]);
  const changedValues = Object.fromEntries(
    Object.entries(row).filter(([column]) => column in rowAtOpening && hasChanged(column)),
  );
  if (!Object.keys(changedValues).length) return undefined;
  if (database.canSync(table) && !(await isStored(table, rowAtOpening))) {
    if (table !== 'Removal') return restoreDeletedRow(table, rowAtOpening, changedValues);
    const enteredTexts = changedColumns.map((column) => textOf(changedValues[column]));
    return reportEditsOfDeletedJob(textOf(rowAtOpening.rnumber), enteredTexts);
  }
  return store({ ...keysOf(table, row), ...changedValues, _enteredColumns, _defaultedColumns });
}

/**
 * Checks and saves a form. Returns undefined if the form has to stay open, because a field has an error or
 * `saveOverride` says so. Throws if the row can't be stored.
 */
export async function saveForm(
  form: OpenForm,
  description: DynamicModalDescription,
  rowAtOpening: Promise<RowValues>,
): Promise<FormOutcome | undefined> {
  const { table, saveOverride } = description;
  await form.waitForWork();
  const keys = keysOf(table, form.item);
  if (!(await validateForm(form, keys))) return undefined;
  const changedEntries = getStoredEntries(form).filter(({ isChanged }) => isChanged);
  const changedColumns = [...new Set(changedEntries.map(({ column }) => column))];
  const row = await createRow(form, keys, changedColumns, description);
  const changes = describeChanges(form, row);
  const currentRow = await readStoredRow(description);
  const result = await (saveOverride
    ? saveOverride(row, form.item, changedColumns)
    : table && storeRow({ table, row, changedColumns, rowAtOpening: await rowAtOpening, currentRow }, description));
  if (result === DO_NOT_CLOSE) return undefined;
  logChanges(changes);
  // Saving returns a list of IDs, but `saveOverride` may also return a single one, or none.
  const [id] = [result].flat();
  const savedRow = { ...row, ...(await readStoredRow(description)), ...(typeof id === 'number' && { tableID: id }) };
  return { status: 'saved', row: savedRow, changedColumns };
}
