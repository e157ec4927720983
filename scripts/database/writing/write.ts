import { SqlError, type SqlResult, type SqlValue, type Statement } from '#device/sql/sql';
import { Refusal } from '#session/refusal';
import { codes, type Db, getDb, run } from '../files/files';
import { writeInTurn } from '../files/order';
import { logError } from '../log';
import { addToCount, copied, deleteEntries, type LogEntry, logged, runAndCount } from './changeLog';
import { copiesFor } from './ownCodes';

/** One row's write and its entry in the change log, if it leaves one. */
export interface Change {
  write: Statement;
  log?: LogEntry;
  isNew?: boolean;
  /** Without an entry, whose row must be there, nothing else would notice that an update found none. */
  mustFind?: boolean;
}

/** Refused, and everything with it, when the statement before it has changed no row. */
const mustHaveFound: Statement = { sql: 'INSERT INTO Sync (sid) SELECT NULL WHERE changes() = 0' };

const refusal = (error: unknown): unknown =>
  error instanceof SqlError && error.message.includes('NOT NULL constraint failed: Sync.sid')
    ? new Refusal('The record is no longer on this device.', { cause: error })
    : error;

export async function reporting<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    const reason = refusal(error);
    logError(`${reason instanceof Error ? reason.message : String(reason)}\nBulk Query`);
    throw reason;
  }
}

async function writeTogether(db: Db, changes: readonly Change[]): Promise<SqlResult[]> {
  const steps = changes.flatMap(({ write, log, isNew, mustFind }) => {
    if (!log) return mustFind ? [write, mustHaveFound] : [write];
    return isNew ? [write, logged(log)] : [logged(log), write];
  });
  const results = await run(db, steps);
  addToCount(db, results);
  const writes = new Set(changes.map(({ write }) => write));
  return results.filter((_, i) => writes.has(steps[i] as Statement));
}

/** Whether the user changes a row, or adds one that the office is to get: his own copy of it follows. */
const isUsers = ({ log, mustFind }: Change): boolean => !!log || !!mustFind;

/**
 * Codes lie in a file of their own, the change log in the user's. The entry goes first, with a copy of the changed code:
 * one without its change only sends the row once more, a change without its entry would never be sent.
 */
async function writeApart(db: Db, changes: readonly Change[], user: Db): Promise<SqlResult[]> {
  const found = await run(
    db,
    changes.flatMap(({ log }) => log ?? []),
  );
  const log = found.flatMap(({ rows }) => rows);
  const copies = await copiesFor(log);
  const writes = changes.filter(isUsers).map(({ write }) => write);
  const entries = (await run(user, [...log.map(copied), ...copies, ...writes])).slice(0, log.length);
  try {
    const unlogged = changes.map(({ write, log, mustFind }) => ({ write, mustFind: mustFind && !log }));
    const results = await writeTogether(db, unlogged);
    addToCount(user, entries);
    return results;
  } catch (error) {
    const written = entries.map(({ rows }) => rows[0]?.entry as SqlValue);
    await run(user, [deleteEntries(written), ...copies]).catch(() => {});
    throw error;
  }
}

/** Writes the changes, all or none. Answers the result of each. Those of codes are logged with `user`. */
export async function writeAll(db: Db, changes: readonly Change[], user = getDb()): Promise<SqlResult[]> {
  if (!changes.length) return [];
  const isApart = db === codes && changes.some(isUsers);
  return reporting(() => (isApart ? writeApart(db, changes, user) : writeTogether(db, changes)));
}

/** Runs statements that may take rows from the change log, without adding any. */
export const writePlain = (db: Db | undefined, statements: readonly Statement[]): Promise<SqlResult[]> =>
  writeInTurn(db, (target) => reporting(() => runAndCount(target, statements)));
