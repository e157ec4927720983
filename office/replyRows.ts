import { syncTables } from '#database/map/syncTables';
import type { OfficeRow } from './company/createRows';
import type { StoredRow } from './officeDatabase';

/** The moment that a sync token names. */
export const parseSyncToken = (token: string): number =>
  Date.parse(token.replace(/^(..)(..)(..)(..)(..)(..)(...)$/, '20$1-$2-$3T$4:$5:$6.$7Z'));

/** Whether an entry has changed since a device received it; without a token it wants everything. */
export function changedSinceFilter(lastSync: string | undefined): (entry: StoredRow) => boolean {
  const since = lastSync?.length === 15 ? lastSync : '';
  return ({ changedAt, isDeleted }) => (since ? changedAt > since : !isDeleted || !!changedAt);
}

/** Rows as a device hears of them: a deleted one goes as its keys and a mark. */
export function createReplyRows(table: string, entries: StoredRow[]): OfficeRow[] {
  const { pk, status } = syncTables[table]!;
  const keysOf = (row: OfficeRow) => Object.fromEntries(pk.split(',').map((key) => [key, row[key] ?? '']));
  return entries.map(({ row, isDeleted }) => (isDeleted ? { ...keysOf(row), [status]: 'D' } : row));
}
