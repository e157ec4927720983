import { keyColumns } from '#database/map/syncTables';
import { isTemporaryEntryId } from '#database/reading/temporaryEntryIds';
import { trimLineEnds } from '#values/text/lines';
import type { ReceivedRow } from '../wire/reply';

/** Inventory lines stand among the other items of their job here, under a name of their own in the office. */
export const localTable = (name: string): string => (name === 'Reminvent' ? 'Remcost' : name);

/** The main column of the office's key. */
export const keyColumn = (name: string): string => keyColumns(name)[0] ?? '';

/** Where there is no key, the office may write a zero, and the device one of its own. */
export const isBlankKey = (value: unknown): boolean => !value || value === '0' || isTemporaryEntryId(value);

/**
 * An office may write a figure, or the end of a line, in its own way, and no figure as a zero. What is not ticked says no more
 * than an empty cell.
 */
export const isSameValue = (one: unknown, other: unknown): boolean => {
  const [text = '', otherText = ''] = [one, other].map((value) => (value === 'N' ? '' : String(value ?? '')));
  return text === otherText || Number(text) === Number(otherText) || trimLineEnds(text) === trimLineEnds(otherText);
};

/** "" when the row has none. */
export function officeKeyOf(name: string, row: ReceivedRow): string {
  const key = row[keyColumn(name)];
  return isBlankKey(key) ? '' : String(key);
}

/** A key may count only within a group: the lines of one invoice, the inventory of a job. */
const groupColumns: Record<string, string | undefined> = { Custinvd: 'ciinv', Remcost: 'rcinvent' };

export const keyGroupColumn = (name: string): string | undefined => groupColumns[localTable(name)];

/** "" when the row has none. */
function wholeKeyOf(name: string, row: ReceivedRow): string {
  const group = keyGroupColumn(name);
  const key = officeKeyOf(name, row);
  return key && group ? `${key}/${group === 'rcinvent' ? row.rcinvent === 'Y' : row[group]}` : key;
}

/**
 * Something for each row of a table, to be found by the office's whole key. Of two with one key, the first counts. A charge
 * that comes without its invoice is found by the rest of its key, where that leaves no choice.
 */
export class OfficeKeyMap<T> {
  #name: string;
  #values = new Map<string, T>();
  #byRest = new Map<string, T | undefined>();

  constructor(name: string) {
    this.#name = name;
  }

  add(row: ReceivedRow, value: T): void {
    const key = wholeKeyOf(this.#name, row);
    if (!key || this.#values.has(key)) return;
    this.#values.set(key, value);
    const rest = officeKeyOf(this.#name, row);
    this.#byRest.set(rest, this.#byRest.has(rest) ? undefined : value);
  }

  find(row: ReceivedRow): T | undefined {
    const isWhole = keyGroupColumn(this.#name) !== 'ciinv' || row.ciinv;
    return isWhole ? this.#values.get(wholeKeyOf(this.#name, row)) : this.#byRest.get(officeKeyOf(this.#name, row));
  }
}
