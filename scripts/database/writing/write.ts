import { SqlError, type SqlResult, type SqlValue, type Statement } from '#device/sql/sql';
import { UserFacingError } from '#session/userFacingError';
import { enqueueWrite } from '../files/accessQueue';
import { codesDb, type Db, getDb, runStatements } from '../files/files';
import { logError } from '../log';
import {
  addToPendingCount,
  type LogStatement,
  prepareLogCopy,
  prepareLogDeletion,
  prepareLogWrite,
  runAndCountPending,
} from './changeLog';
import { prepareCodeCopies } from './ownCodes';

/** One row's write and its entry in the change log, if it leaves one. */
export interface LoggedWrite {
  statement: Statement;
  logStatement?: LogStatement;
  isNew?: boolean;
  /** Without an entry, whose row must be there, nothing else would notice that an update found none. */
  needsExistingRow?: boolean;
}

/** Refused, and everything with it, when the statement before it has changed no row. */
const mustHaveFound: Statement = { sql: 'INSERT INTO Sync (sid) SELECT NULL WHERE changes() = 0' };

const refusal = (error: unknown): unknown =>
  error instanceof SqlError && error.message.includes('NOT NULL constraint failed: Sync.sid')
    ? new UserFacingError('The record is no longer on this device.', { cause: error })
    : error;

export async function runAndLogFailure<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    const reason = refusal(error);
    logError(`${reason instanceof Error ? reason.message : String(reason)}\nBulk Query`);
    throw reason;
  }
}

async function writeTogether(db: Db, changes: readonly LoggedWrite[]): Promise<SqlResult[]> {
  const steps = changes.flatMap(({ statement, logStatement, isNew, needsExistingRow }) => {
    if (!logStatement) return needsExistingRow ? [statement, mustHaveFound] : [statement];
    return isNew ? [statement, prepareLogWrite(logStatement)] : [prepareLogWrite(logStatement), statement];
  });
  const results = await runStatements(db, steps);
  addToPendingCount(db, results);
  const writes = new Set(changes.map(({ statement }) => statement));
  return results.filter((_, i) => writes.has(steps[i] as Statement));
}

/** Whether the user changes a row, or adds one that the office is to get: his own copy of it follows. */
const isUsers = ({ logStatement, needsExistingRow }: LoggedWrite): boolean => !!logStatement || !!needsExistingRow;

/**
 * Codes lie in a file of their own, the change log in the user's. The entry goes first, with a copy of the changed code:
 * one without its change only sends the row once more, a change without its entry would never be sent.
 */
async function writeApart(db: Db, changes: readonly LoggedWrite[], user: Db): Promise<SqlResult[]> {
  const found = await runStatements(
    db,
    changes.flatMap(({ logStatement }) => logStatement ?? []),
  );
  const log = found.flatMap(({ rows }) => rows);
  const copies = await prepareCodeCopies(log);
  const writes = changes.filter(isUsers).map(({ statement }) => statement);
  const entries = (await runStatements(user, [...log.map(prepareLogCopy), ...copies, ...writes])).slice(0, log.length);
  try {
    const unlogged = changes.map(({ statement, logStatement, needsExistingRow }) => ({
      statement,
      needsExistingRow: needsExistingRow && !logStatement,
    }));
    const results = await writeTogether(db, unlogged);
    addToPendingCount(user, entries);
    return results;
  } catch (error) {
    const written = entries.map(({ rows }) => rows[0]?.entry as SqlValue);
    await runStatements(user, [prepareLogDeletion(written), ...copies]).catch(() => {});
    throw error;
  }
}

/** Writes the changes, all or none. Answers the result of each. Those of codes are logged with `user`. */
export async function writeLogged(db: Db, changes: readonly LoggedWrite[], user = getDb()): Promise<SqlResult[]> {
  if (!changes.length) return [];
  const isApart = db === codesDb && changes.some(isUsers);
  return runAndLogFailure(() => (isApart ? writeApart(db, changes, user) : writeTogether(db, changes)));
}

/** Runs statements that may take rows from the change log, without adding any. */
export const writeUnlogged = (db: Db | undefined, statements: readonly Statement[]): Promise<SqlResult[]> =>
  enqueueWrite(db, (target) => runAndLogFailure(() => runAndCountPending(target, statements)));
