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

/** The statement that writes a row, with the one for its entry in the change log. */
export interface LoggedWrite {
  statement: Statement;
  /** Is missing if the office doesn't get the change. */
  logStatement?: LogStatement;
  isNew?: boolean;
  /**
   * The write must fail if the row no longer exists. An entry in the change log makes sure of that. Without one, it has
   * to be checked separately.
   */
  needsExistingRow?: boolean;
}

/**
 * Makes the transaction fail if the statement before it hasn't changed any row. It then inserts an entry without a row
 * ID, which the table `Sync` doesn't allow.
 */
const failIfNothingChanged: Statement = { sql: 'INSERT INTO Sync (sid) SELECT NULL WHERE changes() = 0' };

/** Returns an error that the user can understand if a row no longer exists. Returns any other error as it is. */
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

/** Writes rows and their entries in the change log in one transaction. Returns the results of the rows. */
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
 * Whether the user has changed a code, so that their own database needs a copy of it. Received codes don't need one.
 */
const isUserChange = ({ logStatement, needsExistingRow }: LoggedWrite): boolean => !!logStatement || !!needsExistingRow;

/**
 * Writes codes into their database, and their entries in the change log into the user's database. There can't be a
 * common transaction. So the entries are written first: if the app ends in between, an unchanged code is sent once
 * more. The other way round, a changed code would never be sent.
 */
async function writeToTwoDatabases(db: Db, writes: readonly LoggedWrite[], userDb: Db): Promise<SqlResult[]> {
  // Reads the entries in the database of the codes, because they have to be compared with the stored codes.
  const logResults = await runStatements(
    db,
    writes.flatMap(({ logStatement }) => logStatement ?? []),
  );
  const logEntries = logResults.flatMap(({ rows }) => rows);
  const codeCopies = await prepareCodeCopies(logEntries);
  const changesOfCopies = writes.filter(isUserChange).map(({ statement }) => statement);
  const userStatements = [...logEntries.map(prepareLogCopy), ...codeCopies, ...changesOfCopies];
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
    const entryIds = entryResults.map(({ rows }) => rows[0]?.entry as SqlValue);
    await runStatements(userDb, [prepareLogDeletion(entryIds), ...codeCopies]).catch(() => {});
    throw error;
  }
}

/**
 * Writes rows and adds the changes to the change log: either all of them or none. Returns the result of each row. The
 * change log is always in the user's database, also for codes.
 */
export async function writeLogged(db: Db, writes: readonly LoggedWrite[], userDb = getDb()): Promise<SqlResult[]> {
  if (!writes.length) return [];
  const needsTwoDatabases = db === codesDb && writes.some(isUserChange);
  return runAndLogFailure(() =>
    needsTwoDatabases ? writeToTwoDatabases(db, writes, userDb) : writeToOneDatabase(db, writes),
  );
}

/** Runs statements without adding their changes to the change log. They may remove entries from it. */
export const writeUnlogged = (db: Db | undefined, statements: readonly Statement[]): Promise<SqlResult[]> =>
  enqueueWrite(db, (targetDb) => runAndLogFailure(() => runAndCountPending(targetDb, statements)));
