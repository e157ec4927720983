import { keyColumns } from '#database/map/syncTables';
import { isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { trimLineEnds } from '#values/text/lines';
import type { ReceivedRow } from '../wire/reply';

/*
 * The server gives each row a key of its own, such as "riid" for an item. By these keys, this device finds its copies
 * of the received rows. `serverTable` is the server's name of a table. Only the inventory has another name on this
 * device.
 */

/**
 * Returns the local name of a table. Items of the inventory are in `Remcost` here, but in `Reminvent` on the server.
 */
export const localTable = (serverTable: string): string => (serverTable === 'Reminvent' ? 'Remcost' : serverTable);

/** Returns the main column of the server's key. Some keys consist of several columns. */
export const mainKeyColumn = (serverTable: string): string => keyColumns(serverTable)[0] ?? '';

/** Whether a value isn't a key of the server: it is empty, "0", or a temporary ID that this device has given. */
export const isBlankOrTemporary = (value: unknown): boolean => !value || value === '0' || isTemporaryDiaryId(value);

/** Returns the ID that a received row has on this device, if the row is already stored here. */
export const rowIdOf = ({ tableID }: ReceivedRow): number => Number(tableID);

/** Returns a value as a text. "N" becomes empty, because a box that isn't ticked is the same as an empty column. */
const comparedTextOf = (value: unknown): string => (value === 'N' ? '' : String(value ?? ''));

/**
 * Whether two values of a column mean the same. The server may write "2" as "2.00", an empty number as "0", and the end
 * of a line in another way.
 */
export const isSameValue = (value: unknown, otherValue: unknown): boolean => {
  const text = comparedTextOf(value);
  const otherText = comparedTextOf(otherValue);
  return text === otherText || Number(text) === Number(otherText) || trimLineEnds(text) === trimLineEnds(otherText);
};

/** Returns the server's key of a row, or an empty text if the row has no key yet. */
export function serverKeyOf(serverTable: string, row: ReceivedRow): string {
  const key = row[mainKeyColumn(serverTable)];
  return isBlankOrTemporary(key) ? '' : String(key);
}

/**
 * Some keys are only unique together with a second column. The key of a charge also needs its invoice. In `Remcost`, an
 * item of the inventory (`rcinvent` is "Y") and another line may have the same key.
 */
const secondKeyColumns: Record<string, string | undefined> = { Custinvd: 'ciinv', Remcost: 'rcinvent' };

/** Returns the second column of the server's key, or undefined if the main column is unique in the whole table. */
export const secondKeyColumn = (serverTable: string): string | undefined => secondKeyColumns[localTable(serverTable)];

/**
 * Returns the server's key of a row with the value of the second column, such as "12/INV7" for a charge of the invoice
 * INV7. Returns an empty text if the row has no key.
 */
function fullKeyOf(serverTable: string, row: ReceivedRow): string {
  const secondColumn = secondKeyColumn(serverTable);
  const key = serverKeyOf(serverTable, row);
  if (!key || !secondColumn) return key;
  const secondValue = secondColumn === 'rcinvent' ? row.rcinvent === 'Y' : row[secondColumn];
  return `${key}/${secondValue}`;
}

/**
 * A map from rows of one table to values. A value is found again by any row that has the same key on the server. If two
 * rows have the same key, the first value counts.
 *
 * The key of a charge is only unique within its invoice, but the server may send a charge without the number of the
 * invoice (`ciinv`). The value of such a charge is found by the key without the invoice, if only one charge has this
 * key.
 */
export class ServerKeyMap<T> {
  #serverTable: string;
  #values = new Map<string, T>();
  /** The values by key without the invoice. Is undefined for a key that several rows have. */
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
