import { keyColumns } from '#database/map/syncTables';
import { isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { trimLineEnds } from '#values/text/lines';
import type { ReceivedRow } from '../wire/reply';

/*
 * The office gives each row a key of its own, such as "riid" for an item. By these keys, this device finds its copies
 * of the received rows. `officeTable` is the office's name of a table. It differs from the local one only for the
 * inventory.
 */

/**
 * Returns the local name of a table. Items of the inventory are in `Remcost` here, but in `Reminvent` at the office.
 */
export const localTable = (officeTable: string): string => (officeTable === 'Reminvent' ? 'Remcost' : officeTable);

/** Returns the main column of the office's key. Some keys consist of several columns. */
export const mainKeyColumn = (officeTable: string): string => keyColumns(officeTable)[0] ?? '';

/** Whether a value isn't a key of the office: it is empty, "0", or a temporary ID that this device has given. */
export const isBlankOrTemporary = (value: unknown): boolean => !value || value === '0' || isTemporaryDiaryId(value);

/** Returns a value as a text. "N" becomes empty, because a box that isn't ticked is the same as an empty column. */
const comparedTextOf = (value: unknown): string => (value === 'N' ? '' : String(value ?? ''));

/**
 * Whether two values of a column mean the same. The office may write "2" as "2.00", an empty number as "0", and the end
 * of a line in another way.
 */
export const isSameValue = (value: unknown, otherValue: unknown): boolean => {
  const text = comparedTextOf(value);
  const otherText = comparedTextOf(otherValue);
  return text === otherText || Number(text) === Number(otherText) || trimLineEnds(text) === trimLineEnds(otherText);
};

/** Returns the office's key of a row, or an empty text if the office hasn't given it one yet. */
export function serverKeyOf(officeTable: string, row: ReceivedRow): string {
  const key = row[mainKeyColumn(officeTable)];
  return isBlankOrTemporary(key) ? '' : String(key);
}

/**
 * Some keys are only unique within a group: those of charges within an invoice, and those of `Remcost` within the items
 * of the inventory (`rcinvent` is "Y") or within the other lines.
 */
const groupColumns: Record<string, string | undefined> = { Custinvd: 'ciinv', Remcost: 'rcinvent' };

export const keyGroupColumn = (officeTable: string): string | undefined => groupColumns[localTable(officeTable)];

/** Returns the office's key of a row with its group, such as "12/INV7", or an empty text if the row has no key. */
function keyWithGroupOf(officeTable: string, row: ReceivedRow): string {
  const groupColumn = keyGroupColumn(officeTable);
  const key = serverKeyOf(officeTable, row);
  return key && groupColumn ? `${key}/${groupColumn === 'rcinvent' ? row.rcinvent === 'Y' : row[groupColumn]}` : key;
}

/**
 * Stores a value for each row of a table, and finds it again for any row that has the same key at the office. If two
 * rows have the same key, the first one counts. The office may send a charge without its invoice. It is then found by
 * the rest of its key, if only one charge has it.
 */
export class ServerKeyMap<T> {
  #officeTable: string;
  #values = new Map<string, T>();
  /** The values by key without the group. Is undefined for a key that several rows have. */
  #valuesWithoutGroup = new Map<string, T | undefined>();

  constructor(officeTable: string) {
    this.#officeTable = officeTable;
  }

  add(row: ReceivedRow, value: T): void {
    const fullKey = keyWithGroupOf(this.#officeTable, row);
    if (!fullKey || this.#values.has(fullKey)) return;
    this.#values.set(fullKey, value);
    const key = serverKeyOf(this.#officeTable, row);
    this.#valuesWithoutGroup.set(key, this.#valuesWithoutGroup.has(key) ? undefined : value);
  }

  find(row: ReceivedRow): T | undefined {
    const hasGroup = keyGroupColumn(this.#officeTable) !== 'ciinv' || row.ciinv;
    return hasGroup
      ? this.#values.get(keyWithGroupOf(this.#officeTable, row))
      : this.#valuesWithoutGroup.get(serverKeyOf(this.#officeTable, row));
  }
}
