import { modals } from '#core/view/dialogs/modals';
import type { ReferenceData } from '#database/rows';
import { getText } from '#session/language/translation';
import { type AnyLookupEntries, isSeparator, type LookupEntries, type PickedRow, type PickedRows } from './entries';
import { readFullRows } from './lookupRows';
import { lookupView } from './lookupView';
import { OpenLookup } from './openLookup';
import { translateColumn } from './wording';

export type { LookupEntries, PickedRow, PickedRows } from './entries';

let isOpen = false;

/**
 * Opens the lookup, a dialog with a list and a search box, and returns the rows that the user chooses. With
 * `isMultiple`, they can choose several rows. Returns undefined if they cancel, or if a lookup is already open because
 * they have tapped the button twice.
 */
async function openLookup(entries: AnyLookupEntries, isMultiple: boolean): Promise<object[] | undefined> {
  if (isOpen) return undefined;
  const lookup = new OpenLookup(entries);
  let closeDialog: ((rows: object[]) => void) | undefined;
  const onTapRow = (row: object) => {
    if (isSeparator(row)) return;
    if (isMultiple) lookup.toggle(row);
    else closeDialog?.([row]);
  };
  const drawContent = lookupView(lookup, isMultiple, onTapRow);
  const confirmCommand = { text: entries.saveButton ? 'Save' : 'Add', run: () => closeDialog?.(lookup.tickedRows) };
  isOpen = true;
  // The dialog opens at once. Its list appears as soon as the rows have been read.
  void lookup.load();
  const answer = modals.show<object[]>((close) => {
    closeDialog = close;
    const cancelCommand = { text: 'Cancel', run: () => close() };
    return {
      id: 'globalLookup',
      layout: 'tall',
      title: entries.title || 'Lookup',
      content: drawContent(),
      buttons: [...(entries.commands ?? []), cancelCommand, ...(isMultiple ? [confirmCommand] : [])],
    };
  });
  return answer.finally(() => {
    isOpen = false;
  });
}

/**
 * Lets the user choose from a list. Returns the chosen rows as they are stored, and for each row the value of the
 * column that the caller needs (`result`). Returns undefined if the user cancels.
 */
async function pickRows<Row extends object>(
  options: LookupEntries<Row>,
  isMultiple: boolean,
): Promise<PickedRows<Row> | undefined> {
  const entries = options as AnyLookupEntries;
  const pickedRows = await openLookup(entries, isMultiple);
  if (!pickedRows) return undefined;
  const values = pickedRows.map((row) => translateColumn(entries, row, entries.result));
  return {
    values: entries.getText ? values.map(getText) : values,
    rows: (await readFullRows(entries, pickedRows)) as Row[],
  };
}

/**
 * Lets the user choose from a list with a search box. The list contains one kind of reference data, such as vehicles,
 * or the rows that the caller passes in. Returns undefined if the user cancels.
 *
 *     const vehicle = await globalLookup.pick({ kind: 'Vehicle', short: 'cnumber', line: 'cdesc', result: 'cnumber' });
 */
export const globalLookup = {
  /** Lets the user choose one row. */
  async pick<Row extends object = ReferenceData>(entries: LookupEntries<Row>): Promise<PickedRow<Row> | undefined> {
    const isMultiple = false;
    const picked = await pickRows(entries, isMultiple);
    return picked && { value: picked.values[0] ?? '', row: picked.rows[0] as Row };
  },

  /** Lets the user choose several rows. */
  pickMany<Row extends object = ReferenceData>(entries: LookupEntries<Row>): Promise<PickedRows<Row> | undefined> {
    const isMultiple = true;
    return pickRows(entries, isMultiple);
  },
};
