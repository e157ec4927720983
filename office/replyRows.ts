import { syncTables } from '#database/map/syncTables';
import type { OfficeRow } from './company/createRows';
import type { StoredRow } from './officeDatabase';

/** Returns milliseconds. The token "250330081500123" is 30 March 2025, 08:15:00.123 UTC. */
export const parseSyncToken = (token: string): number =>
  Date.parse(token.replace(/^(..)(..)(..)(..)(..)(..)(...)$/, '20$1-$2-$3T$4:$5:$6.$7Z'));

const TOKEN_LENGTH = 15;

/**
 * `lastSync` is the sync token of the device's last request. Without a valid token, all rows are updates, even deleted
 * ones, because the device may still have them.
 */
export function createUpdateFilter(lastSync: string | undefined): (storedRow: StoredRow) => boolean {
  const token = lastSync?.length === TOKEN_LENGTH ? lastSync : '';
  return ({ changedAt }) => !token || changedAt > token;
}

/** Of a deleted row, only the keys and the status "D" are sent. */
export function createReplyRows(table: string, storedRows: StoredRow[]): OfficeRow[] {
  const { pk: keyColumns, status: statusColumn } = syncTables[table]!;
  const getKeys = (row: OfficeRow) =>
    Object.fromEntries(keyColumns.split(',').map((column) => [column, row[column] ?? '']));
  return storedRows.map(({ row, isDeleted }) => (isDeleted ? { ...getKeys(row), [statusColumn]: 'D' } : row));
}
