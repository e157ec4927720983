import { modals } from '#core/view/dialogs/modals';
import type { Code } from '#database/rows';
import { getText } from '#session/language/translation';
import { type AnyLookupEntries, isSeparator, type LookupEntries, type PickedRow, type PickedRows } from './entries';
import { readFullRows } from './lookupRows';
import { lookupView } from './lookupView';
import { OpenLookup } from './openLookup';
import { translateColumn } from './wording';

export type { LookupEntries, PickedRow, PickedRows } from './entries';

let isOpen = false;

/**
 * Opens the lookup and returns the rows that the user chooses. If a lookup is open already, returns undefined, because
 * the user has tapped the button twice.
 */
async function openLookup(entries: AnyLookupEntries, isMultiple: boolean): Promise<object[] | undefined> {
  if (isOpen) return undefined;
  const lookup = new OpenLookup(entries);
  let closeDialog: ((rows: object[]) => void) | undefined;
  const drawContent = lookupView(lookup, isMultiple, (row) => {
    if (isSeparator(row)) return;
    if (isMultiple) lookup.toggle(row);
    else closeDialog?.([row]);
  });
  const confirmCommand = { text: entries.saveButton ? 'Save' : 'Add', run: () => closeDialog?.(lookup.tickedRows) };
  isOpen = true;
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

/** Opens the lookup, and returns the chosen rows as they are stored, with the values that the caller needs. */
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
 * Lets the user choose from a list with a search box. The list has the codes of one kind, or rows of the caller.
 * Returns undefined if the user cancels.
 *
 *     const vehicle = await globalLookup.pick({ kind: 'Vehicle', short: 'cnumber', line: 'cdesc', result: 'cnumber' });
 */
export const globalLookup = {
  async pick<Row extends object = Code>(entries: LookupEntries<Row>): Promise<PickedRow<Row> | undefined> {
    const picked = await pickRows(entries, false);
    return picked && { value: picked.values[0] ?? '', row: picked.rows[0] as Row };
  },

  pickMany: <Row extends object = Code>(entries: LookupEntries<Row>): Promise<PickedRows<Row> | undefined> =>
    pickRows(entries, true),
};
