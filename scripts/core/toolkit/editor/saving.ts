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

function keysOf(table: TableName | undefined, item: RowValues): RowValues {
  const isNewRow = !item.tableID;
  if (!table || isNewRow) return {};
  const keyColumns = ['tableID', ...(database.syncTables[table]?.pk.split(',') ?? [])];
  return Object.fromEntries(keyColumns.filter((column) => item[column]).map((column) => [column, item[column]]));
}

/** The fields that the user has changed come last. If two fields have the same column, the last one counts. */
const getStoredEntries = ({ entries }: OpenForm): FormEntry[] =>
  entries.filter(({ column }) => column).sort((a, b) => Number(a.isChanged) - Number(b.isChanged));

const toChangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  toStoredValues(field, column, field.isFormattedNote ? applyNoteEdit(textOf(item[column]), text) : text);

const toUnchangedValues = ({ field, column, text }: FormEntry, item: RowValues): RowValues =>
  keepStoredValues(field, column, text, item);

/** If another field has the same label, an error message also names the heading above the field, such as "Origin: ". */
function headingPrefixOf({ entries }: OpenForm, index: number): string {
  const label = entries[index]?.field.text;
  const hasUniqueLabel = entries.filter(({ field }) => field.text === label).length === 1;
  if (hasUniqueLabel) return '';
  const heading = entries.slice(0, index + 1).findLast(({ field }) => field.group)?.field.group;
  return heading ? `${translate(heading)}: ` : '';
}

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
 * `preSave` also converts unchanged fields with `stopOutConvert`. This could change them a little, so their old values
 * are restored afterwards.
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

function logChanges(details: string): void {
  const { rnumber: jobNumber } = current.removal;
  const brief = jobNumber ? `Item Changed for ${jobNumber}` : 'Item Changed';
  const isJob = true;
  if (details) event.add({ ...event.wrapper(isJob), brief, details, level: '3' }).catch(event.err);
}

/**
 * The `item` of the form can differ from this row, because the page may have prepared it. Returns an empty object for a
 * new row, and for a form with `saveOverride`.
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
  editedRow: RowValues;
  changedColumns: string[];
  /** As in the database when the form opened. Empty for a new row. */
  rowAtOpening: RowValues;
  /** As in the database now. */
  storedRow: RowValues;
}

/**
 * Of an existing row, only the values that have changed in the form are stored, because a sync run or another page may
 * have updated the others.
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

/** Returns undefined if the form has to stay open. Throws an error if the row can't be stored. */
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
  const storeInTable = async () =>
    table && storeRow({ table, editedRow, changedColumns, rowAtOpening: await rowAtOpening, storedRow }, description);
  const result = await (saveOverride ? saveOverride(editedRow, form.item, changedColumns) : storeInTable());
  if (result === DO_NOT_CLOSE) return undefined;
  logChanges(changes);
  // `saveOverride` may return a single ID, a list, or nothing.
  const [id] = [result].flat();
  const savedRow = {
    ...editedRow,
    ...(await readStoredRow(description)),
    ...(typeof id === 'number' && { tableID: id }),
  };
  return { status: 'saved', row: savedRow, changedColumns };
}
