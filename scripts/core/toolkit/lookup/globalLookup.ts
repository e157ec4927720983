import { modals } from '#core/view/dialogs/modals';
import type { ReferenceData } from '#database/rows';
import { getText } from '#session/language/translation';
import { type AnyLookupOptions, isSeparator, type LookupEntries, type PickedRow, type PickedRows } from './entries';
import { readFullRows } from './lookupRows';
import { lookupView } from './lookupView';
import { OpenLookup } from './openLookup';
import { translateColumn } from './wording';

export type { LookupEntries, PickedRow, PickedRows } from './entries';

let isOpen = false;

/** Returns undefined if the user cancels, or if a lookup is already open because they have tapped the button twice. */
async function openLookup(options: AnyLookupOptions, isMultiple: boolean): Promise<object[] | undefined> {
  if (isOpen) return undefined;
  const lookup = new OpenLookup(options);
  let closeDialog: ((rows: object[]) => void) | undefined;
  const onTapRow = (row: object) => {
    if (isSeparator(row)) return;
    if (isMultiple) lookup.toggle(row);
    else closeDialog?.([row]);
  };
  const drawContent = lookupView(lookup, isMultiple, onTapRow);
  const confirmCommand = { text: options.saveButton ? 'Save' : 'Add', run: () => closeDialog?.(lookup.tickedRows) };
  isOpen = true;
  // The dialog opens at once. Its list appears as soon as the rows have been read.
  void lookup.load();
  const answer = modals.show<object[]>((close) => {
    closeDialog = close;
    const cancelCommand = { text: 'Cancel', run: () => close() };
    return {
      id: 'globalLookup',
      layout: 'tall',
      title: options.title || 'Lookup',
      content: drawContent(),
      buttons: [...(options.commands ?? []), cancelCommand, ...(isMultiple ? [confirmCommand] : [])],
    };
  });
  return answer.finally(() => {
    isOpen = false;
  });
}

async function pickRows<Row extends object>(
  typedOptions: LookupEntries<Row>,
  isMultiple: boolean,
): Promise<PickedRows<Row> | undefined> {
  const options = typedOptions as AnyLookupOptions;
  const pickedRows = await openLookup(options, isMultiple);
  if (!pickedRows) return undefined;
  const values = pickedRows.map((row) => translateColumn(options, row, options.result));
  return {
    values: options.getText ? values.map(getText) : values,
    rows: (await readFullRows(options, pickedRows)) as Row[],
  };
}

export const globalLookup = {
  async pick<Row extends object = ReferenceData>(options: LookupEntries<Row>): Promise<PickedRow<Row> | undefined> {
    const isMultiple = false;
    const picked = await pickRows(options, isMultiple);
    return picked && { value: picked.values[0] ?? '', row: picked.rows[0] as Row };
  },

  pickMany<Row extends object = ReferenceData>(options: LookupEntries<Row>): Promise<PickedRows<Row> | undefined> {
    const isMultiple = true;
    return pickRows(options, isMultiple);
  },
};
