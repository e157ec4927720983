import { SqlError, type SqlResult, type SqlValue, type Statement } from '#device/sql/sql';
import { UserFacingError } from '#session/userFacingError';
import { enqueueWrite } from '../files/accessQueue';
import { type Db, getDb, runStatements, sharedDb } from '../files/files';
import { logError } from '../log';
import {
  addToPendingCount,
  type LogStatement,
  prepareLogCopy,
  prepareLogDeletion,
  prepareLogWrite,
  runAndCountPending,
} from './changeLog';
import { prepareReferenceDataCopies } from './ownCodes';

/** The statement that writes a row, with the one for its entry in the change log. */
export interface LoggedWrite {
  statement: Statement;
  /** Is missing if the change isn't sent to the server. */
  logStatement?: LogStatement;
  isNew?: boolean;
  /**
   * The write must fail if the row no longer exists. An entry in the change log makes sure of that. Without one, it has
   * to be checked separately.
   */
  needsExistingRow?: boolean;
}

/**
 * Makes the transaction fail if the previous statement hasn't changed any row. In this case it inserts an entry without
 * a row ID into the change log, which the table doesn't allow.
 */
const failIfNothingChanged: Statement = { sql: 'INSERT INTO Sync (sid) SELECT NULL WHERE changes() = 0' };

/**
 * Returns an error that the user can understand if a row no longer exists. Its entry in the change log (`Sync`) then
 * lacks the row ID (`sid`), which the database doesn't allow. Returns any other error as it is.
 */
const translateError = (error: unknown): unknown =>
  error instanceof SqlError && error.message.includes('NOT NULL constraint failed: Sync.sid')
    ? new UserFacingError('The record is no longer on this device.', { cause: error })
    : error;

/** Runs a write. If it fails, the error is logged and thrown. */
export async function runAndLogFailure<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    const translatedError = translateError(error);
    logError(`${translatedError instanceof Error ? translatedError.message : String(translatedError)}\nBulk Query`);
    throw translatedError;
  }
}

/** Writes rows and their entries in the change log in one transaction. Returns the result of each row. */
async function writeToOneDatabase(db: Db, writes: readonly LoggedWrite[]): Promise<SqlResult[]> {
  const statements = writes.flatMap(({ statement, logStatement, isNew, needsExistingRow }) => {
    if (!logStatement) return needsExistingRow ? [statement, failIfNothingChanged] : [statement];
    // The entry of a new row needs its row ID. The entry of a changed row needs the values from before the change.
    return isNew ? [statement, prepareLogWrite(logStatement)] : [prepareLogWrite(logStatement), statement];
  });
  const results = await runStatements(db, statements);
  addToPendingCount(db, results);
  const rowStatements = new Set(writes.map(({ statement }) => statement));
  return results.filter((_, index) => rowStatements.has(statements[index] as Statement));
}

/**
 * Whether the user has changed a row of the reference data, so that their own database needs a copy of it. Received
 * rows don't need one.
 */
const isUserChange = ({ logStatement, needsExistingRow }: LoggedWrite): boolean => !!logStatement || !!needsExistingRow;

/**
 * Writes reference data, such as settings, into the shared database (`db`), and the entries of the change log into the
 * user's database. Two databases can't have a common transaction, so the entries are written first. If the app ends in
 * between, an unchanged row is sent once more. The other way round, a change would never be sent.
 */
async function writeToTwoDatabases(db: Db, writes: readonly LoggedWrite[], userDb: Db): Promise<SqlResult[]> {
  // Create the entries in the shared database, because the new values are compared with the stored ones there.
  const logResults = await runStatements(
    db,
    writes.flatMap(({ logStatement }) => logStatement ?? []),
  );
  const logEntries = logResults.flatMap(({ rows }) => rows);
  // The user's database has copies of the reference data that the user has changed. First copy the rows as they are
  // stored, then make the same changes in the copies.
  const referenceDataCopies = await prepareReferenceDataCopies(logEntries);
  const changesToCopies = writes.filter(isUserChange).map(({ statement }) => statement);
  const userStatements = [...logEntries.map(prepareLogCopy), ...referenceDataCopies, ...changesToCopies];
  const entryResults = (await runStatements(userDb, userStatements)).slice(0, logEntries.length);
  try {
    const unloggedWrites = writes.map(({ statement, logStatement, needsExistingRow }) => ({
      statement,
      needsExistingRow: needsExistingRow && !logStatement,
    }));
    const results = await writeToOneDatabase(db, unloggedWrites);
    addToPendingCount(userDb, entryResults);
    return results;
  } catch (error) {
    // The reference data couldn't be written, so remove the entries again.
    const entryIds = entryResults.map(({ rows }) => rows[0]?.entry as SqlValue);
    await runStatements(userDb, [prepareLogDeletion(entryIds), ...referenceDataCopies]).catch(() => {});
    throw error;
  }
}

/**
 * Writes rows and adds the changes to the change log: either all of them or none. Returns the result of each row. The
 * change log is always in the user's database, also for reference data, which all users share.
 */
export async function writeLogged(db: Db, writes: readonly LoggedWrite[], userDb = getDb()): Promise<SqlResult[]> {
  if (!writes.length) return [];
  const needsTwoDatabases = db === sharedDb && writes.some(isUserChange);
  return runAndLogFailure(() =>
    needsTwoDatabases ? writeToTwoDatabases(db, writes, userDb) : writeToOneDatabase(db, writes),
  );
}

/** Runs statements without adding the changes to the change log. The statements may remove entries from the log. */
export const writeUnlogged = (db: Db | undefined, statements: readonly Statement[]): Promise<SqlResult[]> =>
  enqueueWrite(db, (targetDb) => runAndLogFailure(() => runAndCountPending(targetDb, statements)));
