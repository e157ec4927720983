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

/** Answers the listed rows that were chosen. There is one lookup: a second tap on its button is a cancel. */
async function ask(entries: AnyLookupEntries, isMultiple: boolean): Promise<object[] | undefined> {
  if (isOpen) return undefined;
  const lookup = new OpenLookup(entries);
  let choose: ((rows: object[]) => void) | undefined;
  const content = lookupView(lookup, isMultiple, (row) => {
    if (isSeparator(row)) return;
    if (isMultiple) lookup.toggle(row);
    else choose?.([row]);
  });
  const confirm = { text: entries.saveButton ? 'Save' : 'Add', run: () => choose?.(lookup.ticked) };
  isOpen = true;
  void lookup.load();
  const answer = modals.show<object[]>((close) => {
    choose = close;
    return {
      id: 'globalLookup',
      layout: 'tall',
      title: entries.title || 'Lookup',
      content: content(),
      buttons: [...(entries.commands ?? []), { text: 'Cancel', run: () => close() }, ...(isMultiple ? [confirm] : [])],
    };
  });
  return answer.finally(() => {
    isOpen = false;
  });
}

async function choose<Row extends object>(
  given: LookupEntries<Row>,
  isMultiple: boolean,
): Promise<PickedRows<Row> | undefined> {
  const entries = given as AnyLookupEntries;
  const chosen = await ask(entries, isMultiple);
  if (!chosen) return undefined;
  const values = chosen.map((row) => translateColumn(entries, row, entries.result));
  return {
    values: entries.getText ? values.map(getText) : values,
    rows: (await readFullRows(entries, chosen)) as Row[],
  };
}

/**
 * The one pick list, over a kind of code or the caller's own rows. A cancel answers nothing.
 *
 *     const vehicle = await globalLookup.pick({ kind: 'Vehicle', short: 'cnumber', line: 'cdesc', result: 'cnumber' });
 */
export const globalLookup = {
  async pick<Row extends object = Code>(entries: LookupEntries<Row>): Promise<PickedRow<Row> | undefined> {
    const chosen = await choose(entries, false);
    return chosen && { value: chosen.values[0] ?? '', row: chosen.rows[0] as Row };
  },

  pickMany: <Row extends object = Code>(entries: LookupEntries<Row>): Promise<PickedRows<Row> | undefined> =>
    choose(entries, true),
};
