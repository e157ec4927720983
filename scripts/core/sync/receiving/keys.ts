import { keyColumns } from '#database/map/syncTables';
import { isOwnEntryKey } from '#database/reading/entryKeys';
import type { ReceivedRow } from './reply';

/** Inventory lines stand among the other items of their job here, under a name of their own in the office. */
export const localTable = (name: string): string => (name === 'Reminvent' ? 'Remcost' : name);

/** The main column of the office's key. */
export const keyColumn = (name: string): string => keyColumns(name)[0] ?? '';

/** Where there is no key, the office may write a zero, and the device one of its own. */
export const isBlank = (value: unknown): boolean => !value || value === '0' || isOwnEntryKey(value);

/** An office may write a figure in its own way, and none as a zero. What is not ticked says no more than an empty cell. */
export const isSame = (one: unknown, other: unknown): boolean => {
  const [text, otherText] = [one, other].map((value) => (value === 'N' ? '' : String(value ?? '')));
  return text === otherText || Number(text) === Number(otherText);
};

/** "" when the row has none. */
export function keyOf(name: string, row: ReceivedRow): string {
  const key = row[keyColumn(name)];
  return isBlank(key) ? '' : String(key);
}

/** A key may count only within a group: the lines of one invoice, the codes of one kind, the inventory of a job. */
const groupColumns: Record<string, string | undefined> = { Code: 'ctype', Custinvd: 'ciinv', Remcost: 'rcinvent' };

export const groupColumn = (name: string): string | undefined => groupColumns[localTable(name)];

/** "" when the row does not say. */
function groupOf(name: string, row: ReceivedRow): string {
  const column = groupColumn(name);
  if (column === 'rcinvent') return row.rcinvent === 'Y' ? 'inventory' : 'other';
  return column && !isBlank(row[column]) ? String(row[column]) : '';
}

/** Something for each row of a table, to be found by the office's whole key. */
export class ByKey<T> {
  #name: string;
  #entries = new Map<string, { group: string; value: T }[]>();

  constructor(name: string) {
    this.#name = name;
  }

  get size(): number {
    return this.#entries.size;
  }

  add(row: ReceivedRow, value: T): void {
    const key = keyOf(this.#name, row);
    if (key) this.#entries.set(key, [...(this.#entries.get(key) ?? []), { group: groupOf(this.#name, row), value }]);
  }

  /** Where one side names no group, the rest of the key must leave no choice; it then stands for this row alone. */
  find(row: ReceivedRow): T | undefined {
    const entries = this.#entries.get(keyOf(this.#name, row)) ?? [];
    const group = groupOf(this.#name, row);
    const same = entries.find((entry) => entry.group === group);
    if (same) return same.value;
    const [only, other] = entries.filter((entry) => !entry.group || !group);
    if (!only || other) return undefined;
    only.group ||= group;
    return only.value;
  }
}
