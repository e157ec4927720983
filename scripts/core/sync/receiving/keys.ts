import { syncTables } from '#database/map/syncTables';
import type { ReceivedRow } from './reply';

/** Inventory lines stand among the other items of their job here, under a name of their own in the office. */
export const localTable = (name: string): string => (name === 'Reminvent' ? 'Remcost' : name);

/** By this column, and no other, a received row finds its copy. The events of a job share its number. */
export const keyColumn = (name: string): string =>
  name === 'Event' ? 'eid' : (syncTables[name]?.pk.split(',')[0] ?? '');

/** Where there is no key, the office may write a zero. */
export const isBlank = (value: unknown): boolean => !value || value === '0';

/** "" when the row has none. */
export function keyOf(name: string, row: ReceivedRow): string {
  const key = row[keyColumn(name)];
  return isBlank(key) ? '' : String(key);
}
