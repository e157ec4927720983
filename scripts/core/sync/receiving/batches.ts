import { syncTables } from '#database/map/syncTables';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import { serverKeyOf } from './keys';

/** Isn't larger, because the user's own changes have to wait while a batch is being stored. */
const BATCH_SIZE = 1000;

/** Diary entries, events and files aren't split into batches, because the app does more with them than store them. */
function isLargeTable(table: string): boolean {
  const belongsToJobs = Object.hasOwn(syncTables, table) && !!syncTables[table]!.fk;
  return belongsToJobs && !['Diary', 'Event', 'File'].includes(table);
}

/**
 * The first batch has the jobs and the server's replies to sent rows, which have a `tableID`. If the app ends before
 * the other batches are stored, the server sends their rows once more.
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
