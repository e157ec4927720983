import { syncTables } from '#database/map/syncTables';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import { officeKeyOf } from './keys';

/** So many rows are stored at a time: a save waits for no more than these. */
const PORTION = 1000;

/** What a job may have thousands of. Diary entries, events and files have more to them than being stored. */
const isBulk = (name: string): boolean =>
  Object.hasOwn(syncTables, name) && !!syncTables[name]!.fk && !['Diary', 'Event', 'File'].includes(name);

/**
 * A reply as it is stored. The first portion has the jobs and all answers; the others hold only news with a key,
 * which do no harm when they come once more.
 */
export function splitIntoBatches(updates: ReceivedTables): ReceivedTables[] {
  const first = { ...updates };
  const others: ReceivedTables[] = [];
  for (const [name, rows] of Object.entries(updates)) {
    if (!isBulk(name) || rows.length <= PORTION) continue;
    const canWait = (row: ReceivedRow) => !row.tableID && officeKeyOf(name, row);
    const bulk = rows.filter(canWait);
    first[name] = rows.filter((row) => !canWait(row));
    for (let start = 0; start < bulk.length; start += PORTION) {
      others.push({ [name]: bulk.slice(start, start + PORTION) });
    }
  }
  return [first, ...others];
}
