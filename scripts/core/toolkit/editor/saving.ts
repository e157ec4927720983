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

/**
 * Returns the columns that identify a stored row, with their values: its ID on this device and its keys on the server.
 */
function keysOf(table: TableName | undefined, item: RowValues): RowValues {
  const isNewRow = !item.tableID;
  if (!table || isNewRow) return {};
  const keyColumns = ['tableID', ...(database.syncTables[table]?.pk.split(',') ?? [])];
  return Object.fromEntries(keyColumns.filter((column) => item[column]).map((column) => [column, item[column]]));
}

/**
 * Returns the fields of a form that have a column, so that they are stored. The fields that the user has changed come
 * last: if two fields have the same column, the last one determines the value.
 */
const getStoredEntries = ({ entries }: OpenForm): FormEntry[] =>
  entries.filter(({ column }) => column).sort((a, b) => Number(a.isChanged) - Number(b.isChanged));

/**
 * Returns the columns and values to store for a field that the user has changed. The office may have formatted a note.
 * Its old part then keeps the formatting.
 */
const toChangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  toStoredValues(field, column, field.isFormattedNote ? applyNoteEdit(textOf(item[column]), text) : text);

/** Returns the columns and values to store for a field that the user hasn't changed. */
const toUnchangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  keepStoredValues(field, column, text, item);

/**
 * Returns the heading above a field, such as "Origin: ", if another field has the same label. An error message then
 * names the heading as well, so that the user knows which field is meant. Otherwise, returns an empty text.
 */
function headingPrefixOf({ entries }: OpenForm, index: number): string {
  const label = entries[index]?.field.text;
  const hasUniqueLabel = entries.filter(({ field }) => field.text === label).length === 1;
  if (hasUniqueLabel) return '';
  // Only the first field below a heading names the heading (`group`).
  const heading = entries.slice(0, index + 1).findLast(({ field }) => field.group)?.field.group;
  return heading ? `${translate(heading)}: ` : '';
}

/**
 * Checks all fields of a form before it is saved. Shows each error below its field, and all errors together in a
 * message. Returns whether all fields are valid. `keyValues` are the columns and values that identify the row.
 */
async function validateForm(form: OpenForm, keyValues: RowValues): Promise<boolean> {
  const enteredValues = getStoredEntries(form).map((entry) => toChangedValues(entry, form.item));
  const row = Object.assign({ ...keyValues }, ...enteredValues);
  // Remove the old errors first. The form only scrolls to an error that appears.
  for (const entry of form.entries) entry.errorMessage.value = '';
  const errors = await Promise.all(
    form.entries.map(({ inputError, field }) => (inputError ? [inputError] : validateField(field, row))),
  );
  batch(() => {
    for (const [index, entry] of form.entries.entries()) entry.errorMessage.value = errors[index]?.[0] ?? '';
  });
  const errorList = errors
    .flatMap((fieldErrors, index) => fieldErrors.map((error) => headingPrefixOf(form, index) + error))
    .join('\n    - ');
  const isValid = errorList === '';
  if (!isValid)
    await message.alert('Validation Failed:\n\n    - %1\n', { title: 'Validation Failed', params: errorList });
  return isValid;
}

/**
 * Returns the row of a form as it has to be stored. Values that the user hasn't changed stay exactly as they were.
 *
 * Fields with `stopOutConvert`, such as lengths, are different: the page's `preSave` function expects their values in
 * the user's unit, and converts them. This could change an unchanged value a little, so its old value is restored
 * afterwards.
 */
async function createRow(
  form: OpenForm,
  keyValues: RowValues,
  changedColumns: string[],
  { preSave }: DynamicModalDescription,
): Promise<RowValues> {
  const { item } = form;
  const entries = getStoredEntries(form);
  const values = entries.map((entry) => {
    const isConvertedByPage = entry.field.stopOutConvert;
    return entry.isChanged || isConvertedByPage ? toChangedValues(entry, item) : toUnchangedValues(entry, item);
  });
  const row: RowValues = Object.assign({ ...keyValues }, ...values);
  if (!preSave) return row;
  const columnsToRestore = entries
    .filter(({ field, isChanged }) => field.stopOutConvert && !isChanged)
    .map(({ column }) => column)
    .filter((column) => item[column] !== undefined);
  return {
    ...(await preSave(row, item, changedColumns)),
    ...Object.fromEntries(columnsToRestore.map((column) => [column, item[column]])),
  };
}

/**
 * Describes for the event log what a form has changed, with a line for each column: "Description changed from: Chair
 * to: Table". Columns that the form doesn't show come first, and then the fields in their order.
 */
function describeChanges({ item, entries }: OpenForm, row: RowValues): string {
  const fieldIndexOf = (column: string) => entries.findIndex((entry) => entry.column === column);
  const hasChanged = (column: string) => textOf(row[column]) !== '' && textOf(row[column]) !== textOf(item[column]);
  const describeChange = (column: string) => {
    const field = entries[fieldIndexOf(column)]?.field;
    // The log contains numbers in the unit that the form shows, and not in the unit in which they are stored.
    const displayText = (values: RowValues) => (field?.convert ? initialTextOf(field, values) : textOf(values[column]));
    const before = displayText(item);
    const after = displayText(row);
    return before === after ? '' : `${field?.text ?? column} changed from: ${before} to: ${after}\n`;
  };
  return Object.keys(item)
    .filter(hasChanged)
    .sort((a, b) => fieldIndexOf(a) - fieldIndexOf(b))
    .map(describeChange)
    .join('');
}

/** Adds the changes of a form to the event log of the current job. */
function logChanges(details: string): void {
  const { rnumber: jobNumber } = current.removal;
  const brief = jobNumber ? `Item Changed for ${jobNumber}` : 'Item Changed';
  const isJob = true;
  if (details) event.add({ ...event.wrapper(isJob), brief, details, level: '3' }).catch(event.err);
}

/**
 * Reads the row of a form as it is in the database now. The `item` of the form can differ from this row, because the
 * page may have prepared the item for the form. Returns an empty object for a new row, and for a form with
 * `saveOverride`.
 */
export async function readStoredRow({ table, item, saveOverride }: DynamicModalDescription): Promise<RowValues> {
  if (!table || !item.tableID || saveOverride) return {};
  const conditions = [{ name: 'tableID', op: 'key', val: textOf(item.tableID) }] as const;
  const [row] = await database.q({ table, conditions }).catch(() => []);
  return { ...row };
}

/** Whether a row still exists in the database. */
const isStored = async (table: TableName, { tableID }: RowValues): Promise<boolean> =>
  (await database.findLocalIds(table, 'tableID', [String(tableID)])).size > 0;

interface RowToStore {
  table: TableName;
  /** The row with the values of the form. */
  editedRow: RowValues;
  changedColumns: string[];
  /** The row as it was in the database when the form opened. Empty for a new row. */
  rowAtOpening: RowValues;
  /** The row as it is in the database now. */
  storedRow: RowValues;
}

/**
 * Stores the row of a form. For an existing row, only stores the values that have changed in the form, because a sync
 * run or another page may have updated the others in the meantime. If the row was deleted in the meantime, creates it
 * again. A deleted job isn't created again. Instead, a notice tells the user that their entries weren't saved.
 */
async function storeRow(
  { table, editedRow, changedColumns, rowAtOpening, storedRow }: RowToStore,
  { item, getDependentRows }: DynamicModalDescription,
): Promise<unknown> {
  const saveRow = async (values: RowValues) => {
    const dependentRows = await getDependentRows?.({ ...storedRow, ...values }, changedColumns);
    return database.save(table, values, { dependentRows });
  };
  const isExistingRow = rowAtOpening.tableID && rowAtOpening.tableID === Number(editedRow.tableID);
  if (!isExistingRow) return saveRow(editedRow);
  // `preSave` can say which values the user has confirmed (entered), and which ones are only a fallback.
  const { _enteredColumns = [], _fallbackColumns } = editedRow as {
    _enteredColumns?: readonly never[];
    _fallbackColumns?: readonly never[];
  };
  const hasChanged = (column: string) => {
    const isEntered = [...changedColumns, ..._enteredColumns].includes(column);
    // Values that the page had already changed in `item` before the form opened don't count as changes of the form.
    const isCalculated = editedRow[column] !== rowAtOpening[column] && editedRow[column] !== item[column];
    return isEntered || isCalculated;
  };
  const changedValues = Object.fromEntries(
    Object.entries(editedRow).filter(([column]) => column in rowAtOpening && hasChanged(column)),
  );
  if (!Object.keys(changedValues).length) return undefined;
  const wasDeleted = database.canSync(table) && !(await isStored(table, rowAtOpening));
  if (wasDeleted) {
    const isJob = table === 'Removal';
    if (!isJob) return restoreDeletedRow(table, rowAtOpening, changedValues);
    const enteredTexts = changedColumns.map((column) => textOf(changedValues[column]));
    return reportEditsOfDeletedJob(textOf(rowAtOpening.rnumber), enteredTexts);
  }
  return saveRow({ ...keysOf(table, editedRow), ...changedValues, _enteredColumns, _fallbackColumns });
}

/**
 * Checks and saves a form, and logs the changes. Returns undefined if the form has to stay open, because a field has an
 * error or `saveOverride` has returned `DO_NOT_CLOSE`. Throws an error if the row can't be stored. `rowAtOpening` is
 * the row as it was in the database when the form opened.
 */
export async function saveForm(
  form: OpenForm,
  description: DynamicModalDescription,
  rowAtOpening: Promise<RowValues>,
): Promise<FormOutcome | undefined> {
  const { table, saveOverride } = description;
  await form.waitForWork();
  const keyValues = keysOf(table, form.item);
  if (!(await validateForm(form, keyValues))) return undefined;
  const changedEntries = getStoredEntries(form).filter(({ isChanged }) => isChanged);
  const changedColumns = [...new Set(changedEntries.map(({ column }) => column))];
  const editedRow = await createRow(form, keyValues, changedColumns, description);
  const changes = describeChanges(form, editedRow);
  const storedRow = await readStoredRow(description);
  // Without a table, the row is only returned to the page, and not stored.
  const storeInTable = async () =>
    table && storeRow({ table, editedRow, changedColumns, rowAtOpening: await rowAtOpening, storedRow }, description);
  const result = await (saveOverride ? saveOverride(editedRow, form.item, changedColumns) : storeInTable());
  if (result === DO_NOT_CLOSE) return undefined;
  logChanges(changes);
  // The result is normally a list with the ID of the row. `saveOverride` may also return a single ID, or nothing.
  const [id] = [result].flat();
  const savedRow = {
    ...editedRow,
    ...(await readStoredRow(description)),
    ...(typeof id === 'number' && { tableID: id }),
  };
  return { status: 'saved', row: savedRow, changedColumns };
}
