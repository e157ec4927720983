import { syncTables } from '#database/map/syncTables';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import { serverKeyOf } from './keys';

/** The number of rows that are stored at once. While they are stored, the user's own changes have to wait. */
const BATCH_SIZE = 1000;

/**
 * Whether a job may have thousands of rows in this table, such as items. Diary entries, events and files are never
 * split into batches, because the app does more with them than store them.
 */
function isLargeTable(table: string): boolean {
  const belongsToJobs = Object.hasOwn(syncTables, table) && !!syncTables[table]!.fk;
  return belongsToJobs && !['Diary', 'Event', 'File'].includes(table);
}

/**
 * Splits the received rows into batches that are stored one after the other, so that the user can work in between. The
 * first batch contains the jobs and the server's replies to sent rows, which carry a local row ID (`tableID`). The
 * other batches contain only updates that have a key. If the app ends before these updates are stored, the server sends
 * them once more.
 */
export function splitIntoBatches(receivedTables: ReceivedTables): ReceivedTables[] {
  const firstBatch = { ...receivedTables };
  const laterBatches: ReceivedTables[] = [];
  for (const [table, rows] of Object.entries(receivedTables)) {
    if (!isLargeTable(table) || rows.length <= BATCH_SIZE) continue;
    const canBeStoredLater = (row: ReceivedRow) => !row.tableID && serverKeyOf(table, row);
    const laterRows = rows.filter(canBeStoredLater);
    firstBatch[table] = rows.filter((row) => !canBeStoredLater(row));
    for (let start = 0; start < laterRows.length; start += BATCH_SIZE) {
      laterBatches.push({ [table]: laterRows.slice(start, start + BATCH_SIZE) });
    }
  }
  return [firstBatch, ...laterBatches];
}
