import type { SqlValue } from '#device/sql/sql';
import { getDb, openWithoutSwitching, runStatements } from '../files/files';
import { runAndCountPending } from './changeLog';
import { timestampForSave } from './save';
import { writeUnlogged } from './write';

/** The groups into which the page with the pending changes sorts these changes. */
export type ChangeGroup = 'Job' | 'Day' | 'File' | 'Code' | 'Remcost';

const exceptFiles = "stable != 'File' AND";

const belongsToJobOrDay = 'sfk = ?1';

/**
 * `?1` is the number of the job, the day, or the row ID of the file. Further reviews of a day belong to "2026-03-01-1"
 * and so on.
 */
const conditions: Record<ChangeGroup, string> = {
  Job: `${exceptFiles} ${belongsToJobOrDay}`,
  Day: `${exceptFiles} (${belongsToJobOrDay} OR substr(sfk, 1, length(?1) + 1) = ?1 || '-')`,
  Code: `${exceptFiles} ${belongsToJobOrDay}`,
  Remcost: `${exceptFiles} ${belongsToJobOrDay}`,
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
 * By default, counts the changes of the signed-in user, including those without a job and messages that the app sends
 * by itself. For another user, also opens their database, so that `getDb(username)` returns it afterwards.
 */
export async function countPendingChanges(username?: string): Promise<number> {
  const db = username ? await openWithoutSwitching(username) : getDb();
  const [result] = await runStatements(db, [{ sql: COUNT_PENDING }]);
  return Number(result?.rows[0]?.pending);
}

/** The pending changes are never sent, but the changed rows stay as they are. */
export async function clearSyncTable(): Promise<void> {
  await writeUnlogged(undefined, [{ sql: 'DELETE FROM Sync' }]);
}

/** The pending changes of a job, a day or a file are never sent, but the changed rows stay as they are. */
export async function removeFromSyncTable(id: string, kind: ChangeGroup): Promise<void> {
  if (id) await writeUnlogged(undefined, [{ sql: `DELETE FROM Sync WHERE ${conditions[kind]}`, values: [id] }]);
}

/** Marks a job as used. Otherwise the app would soon offer to delete it from the device, because it looks outdated. */
export async function updateLastUpdatedInRemovalTable(tableID: SqlValue): Promise<void> {
  await writeUnlogged(undefined, [
    { sql: 'UPDATE Removal SET lastupdated = ? WHERE tableID = ?', values: [timestampForSave(), tableID] },
  ]);
}
