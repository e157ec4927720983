import type { SqlValue } from '#device/sql/sql';
import { getDb, openWithoutSwitching, runStatements } from '../files/files';
import { runAndCountPending } from './changeLog';
import { timestampForSave } from './save';
import { writeUnlogged } from './write';

/** The groups into which the page with the pending changes sorts them. */
export type ChangeGroup = 'Job' | 'Day' | 'File' | 'Code' | 'Remcost';

const exceptFiles = "stable != 'File' AND";

/**
 * For each group, the SQL condition for its changes. `?1` is the number of the job, the day, or the row ID of the file.
 * A day may have several copies of a review, such as "2026-03-01-2".
 */
const conditions: Record<ChangeGroup, string> = {
  Job: `${exceptFiles} sfk = ?1`,
  Day: `${exceptFiles} (sfk = ?1 OR substr(sfk, 1, length(?1) + 1) = ?1 || '-')`,
  Code: `${exceptFiles} sfk = ?1`,
  Remcost: `${exceptFiles} sfk = ?1`,
  File: "stable = 'File' AND sid = ?1",
};

/** Counts the pending changes again, and stores the number in `current.syncCount`. */
export async function resetSyncCount(): Promise<void> {
  try {
    await runAndCountPending(getDb(), []);
  } catch (cause) {
    throw new Error('Record Count Error', { cause });
  }
}

const COUNT_PENDING = `SELECT (SELECT count(*) FROM Sync WHERE stable != 'Event')
  + (SELECT count(*) FROM Chat WHERE chfolder = 'outbox' AND chhistory LIKE '%"isAutomatic":true%') AS pending`;

/**
 * Returns how many changes of a user are pending, including those without a job and the messages that the app sends by
 * itself. Without a name, it counts those of the signed-in user.
 */
export async function countPendingChanges(name?: string): Promise<number> {
  const db = name ? await openWithoutSwitching(name) : getDb();
  const [result] = await runStatements(db, [{ sql: COUNT_PENDING }]);
  return Number(result?.rows[0]?.pending);
}

/** Removes all pending changes from the log. The changed rows stay as they are. */
export async function clearSyncTable(): Promise<void> {
  await writeUnlogged(undefined, [{ sql: 'DELETE FROM Sync' }]);
}

/**
 * Removes the pending changes of a job, day or file from the log, so that they are never sent. The changed rows stay as
 * they are.
 */
export async function removeFromSyncTable(id: string, kind: ChangeGroup): Promise<void> {
  if (id) await writeUnlogged(undefined, [{ sql: `DELETE FROM Sync WHERE ${conditions[kind]}`, values: [id] }]);
}

/** Marks a job as used now. Otherwise the app would soon offer to delete it from the device as an old one. */
export async function updateLastUpdatedInRemovalTable(tableID: SqlValue): Promise<void> {
  await writeUnlogged(undefined, [
    { sql: 'UPDATE Removal SET lastupdated = ? WHERE tableID = ?', values: [timestampForSave(), tableID] },
  ]);
}
