import type { SqlValue } from '#device/sql/sql';
import { getDb, openWithoutSwitching, runStatements } from '../files/files';
import { runAndCountPending } from './changeLog';
import { timestampForSave } from './save';
import { writeUnlogged } from './write';

export type LogKind = 'Job' | 'Day' | 'File' | 'Code' | 'Remcost';

const allButFiles = "stable != 'File' AND";

/** The log rows that an entry of the sync screen stands for. The further copies of a day carry a suffix: "-2". */
const conditions: Record<LogKind, string> = {
  Job: `${allButFiles} sfk = ?1`,
  Day: `${allButFiles} (sfk = ?1 OR substr(sfk, 1, length(?1) + 1) = ?1 || '-')`,
  Code: `${allButFiles} sfk = ?1`,
  Remcost: `${allButFiles} sfk = ?1`,
  File: "stable = 'File' AND sid = ?1",
};

/** Counts the pending changes anew, into `current.syncCount`. */
export async function resetSyncCount(): Promise<void> {
  try {
    await runAndCountPending(getDb(), []);
  } catch (cause) {
    throw new Error('Record Count Error', { cause });
  }
}

const WAITING = `SELECT (SELECT count(*) FROM Sync WHERE stable != 'Event')
  + (SELECT count(*) FROM Chat WHERE chfolder = 'outbox' AND chhistory LIKE '%"isAutomatic":true%') AS waiting`;

/**
 * How many changes wait to be sent, those of no job too, and messages that go by themselves: the user's, or those of
 * somebody who does not work now.
 */
export async function countPendingChanges(name?: string): Promise<number> {
  const [result] = await runStatements(name ? await openWithoutSwitching(name) : getDb(), [{ sql: WAITING }]);
  return Number(result?.rows[0]?.waiting);
}

export async function clearSyncTable(): Promise<void> {
  await writeUnlogged(undefined, [{ sql: 'DELETE FROM Sync' }]);
}

/** Forgets pending changes; the data stays as it is. */
export async function removeFromSyncTable(id: string, kind: LogKind): Promise<void> {
  if (id) await writeUnlogged(undefined, [{ sql: `DELETE FROM Sync WHERE ${conditions[kind]}`, values: [id] }]);
}

/** Keeps a job from being offered for removal as an old one. */
export async function updateLastUpdatedInRemovalTable(tableID: SqlValue): Promise<void> {
  await writeUnlogged(undefined, [
    { sql: 'UPDATE Removal SET lastupdated = ? WHERE tableID = ?', values: [timestampForSave(), tableID] },
  ]);
}
