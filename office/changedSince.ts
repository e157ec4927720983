import { syncTables } from '#database/map/syncTables';
import type { Entry } from './books';
import type { Cells } from './company/table';

/** The moment that a sync token names. */
export const timeOf = (token: string): number =>
  Date.parse(token.replace(/^(..)(..)(..)(..)(..)(..)(...)$/, '20$1-$2-$3T$4:$5:$6.$7Z'));

/** Whether an entry has changed since a device received it; without a token it wants everything. */
export function changedSince(lastSync: string | undefined): (entry: Entry) => boolean {
  const since = lastSync?.length === 15 ? lastSync : '';
  return ({ changed, gone }) => (since ? changed > since : !gone || !!changed);
}

/** Rows as a device hears of them: a deleted one goes as its keys and a mark. */
export function toSend(table: string, entries: Entry[]): Cells[] {
  const { pk, status } = syncTables[table]!;
  const keysOf = (row: Cells) => Object.fromEntries(pk.split(',').map((key) => [key, row[key] ?? '']));
  return entries.map(({ row, gone }) => (gone ? { ...keysOf(row), [status]: 'D' } : row));
}
