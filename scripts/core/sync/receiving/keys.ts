import { keyColumns } from '#database/map/syncTables';
import { isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { trimLineEnds } from '#values/text/lines';
import type { ReceivedRow } from '../wire/reply';

/*
 * The server gives each row a key of its own, such as "riid" for an item. By these keys, this device finds its copies
 * of the received rows. `serverTable` is the server's name of a table. Only the inventory has another name on this
 * device.
 */

export const localTable = (serverTable: string): string => (serverTable === 'Reminvent' ? 'Remcost' : serverTable);

export const mainKeyColumn = (serverTable: string): string => keyColumns(serverTable)[0] ?? '';

/** "0" counts as blank. Of the temporary numbers, only those of diary entries are recognised. */
export const isBlankOrTemporary = (value: unknown): boolean => !value || value === '0' || isTemporaryDiaryId(value);

/** Returns 0 or NaN if the received row isn't on this device. */
export const rowIdOf = ({ tableID }: ReceivedRow): number => Number(tableID);

/** "N" counts as empty, because it means that a box isn't ticked. */
const comparedTextOf = (value: unknown): string => (value === 'N' ? '' : String(value ?? ''));

/** The server may write "2" as "2.00", an empty number as "0", and the end of a line in another way. */
export const isSameValue = (value: unknown, otherValue: unknown): boolean => {
  const text = comparedTextOf(value);
  const otherText = comparedTextOf(otherValue);
  return text === otherText || Number(text) === Number(otherText) || trimLineEnds(text) === trimLineEnds(otherText);
};

/** Returns an empty text if the row has no key yet. */
export function serverKeyOf(serverTable: string, row: ReceivedRow): string {
  const key = row[mainKeyColumn(serverTable)];
  return isBlankOrTemporary(key) ? '' : String(key);
}

/**
 * Some keys are only unique together with a second column. The key of a charge also needs its invoice. In `Remcost`, an
 * item of the inventory (`rcinvent` is "Y") and another line may have the same key.
 */
const secondKeyColumns: Record<string, string | undefined> = { Custinvd: 'ciinv', Remcost: 'rcinvent' };

export const secondKeyColumn = (serverTable: string): string | undefined => secondKeyColumns[localTable(serverTable)];

/** Returns "12/INV7" for a charge of the invoice INV7. */
function fullKeyOf(serverTable: string, row: ReceivedRow): string {
  const secondColumn = secondKeyColumn(serverTable);
  const key = serverKeyOf(serverTable, row);
  if (!key || !secondColumn) return key;
  const secondValue = secondColumn === 'rcinvent' ? row.rcinvent === 'Y' : row[secondColumn];
  return `${key}/${secondValue}`;
}

/**
 * Any row with the same server key finds a value again. If two rows have the same key, the first value counts.
 *
 * The server may send a charge without its invoice (`ciinv`). Then the rest of the key is enough, if only one charge
 * has it.
 */
export class ServerKeyMap<T> {
  #serverTable: string;
  #values = new Map<string, T>();
  /** Undefined stands for a key that several rows have. */
  #valuesWithoutInvoice = new Map<string, T | undefined>();

  constructor(serverTable: string) {
    this.#serverTable = serverTable;
  }

  add(row: ReceivedRow, value: T): void {
    const fullKey = fullKeyOf(this.#serverTable, row);
    if (!fullKey || this.#values.has(fullKey)) return;
    this.#values.set(fullKey, value);
    const key = serverKeyOf(this.#serverTable, row);
    const isAmbiguous = this.#valuesWithoutInvoice.has(key);
    this.#valuesWithoutInvoice.set(key, isAmbiguous ? undefined : value);
  }

  find(row: ReceivedRow): T | undefined {
    const isInvoiceMissing = secondKeyColumn(this.#serverTable) === 'ciinv' && !row.ciinv;
    return isInvoiceMissing
      ? this.#valuesWithoutInvoice.get(serverKeyOf(this.#serverTable, row))
      : this.#values.get(fullKeyOf(this.#serverTable, row));
  }
}
