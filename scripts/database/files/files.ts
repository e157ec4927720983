import { folders } from '#device/folders';
import { type SqlFile, type SqlResult, type Statement, sql } from '#device/sql/sql';
import { events } from '#session/events';
import { createQueue } from '#values/queue';
import { logError } from '../log';
import { parse } from '../map/parse';
import { checkAndClearReplacedFlag, openUndamaged, recordDamageOrThrow } from './damage';
import { updateFileTableVersion } from './fileChanges';
import { setDatabaseReady } from './readiness';
import { copyReadableRows, copySequences } from './rescue';
import { buildSchema } from './schema';
import { storageOptionsOf } from './storageOptions';
import { userFileName, userOfFile } from './userFile';

/*
 * Each user of the device has a database of their own. A further database has the reference data and translations,
 * which all users share.
 */

/** A database. Work that has started with it passes it on, because another user may sign in before the work is done. */
export interface Db {
  /** "blank", "code" or the name of the user. */
  readonly alias: string;
  /** Is missing until the file has been opened. */
  file?: SqlFile;
}

/** Is used while nobody has signed in yet. Its data is moved to the first user who does. */
export const dbBeforeSignIn: Db = { alias: 'blank' };
/** Has the reference data (settings, staff, catalogue and so on) and the translations, which all users share. */
export const sharedDb: Db = { alias: 'code' };

const userDbs = new Map<string, Db>();
let currentUserDb: Db | undefined;

/**
 * Returns the database of a user, that of the reference data for "code", or without a name the current database. If
 * there is none, returns the database that is used before anybody has signed in.
 */
export function getDb(name?: string): Db {
  if (name === sharedDb.alias) return sharedDb;
  return (name === undefined ? currentUserDb : userDbs.get(name)) ?? dbBeforeSignIn;
}

export const isSharedTable = (table: string): boolean => table === 'Code' || table === 'Language';

/** Returns the database that contains a table. Reference data and translations are in their own, all others in `db`. */
export const dbOfTable = (table: string, db = getDb()): Db => (isSharedTable(table) ? sharedDb : db);

/**
 * Runs SQL statements in one transaction: if one of them fails, nothing is changed. If the database file is damaged, it
 * is replaced when the app opens it the next time.
 */
export async function runStatements({ file, alias }: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  if (!file) throw new Error(`The database "${alias}" is not open.`);
  try {
    const results = await file.run(statements, storageOptionsOf(statements));
    updateFileTableVersion(statements);
    return results;
  } catch (error) {
    recordDamageOrThrow(file.name, error);
    throw error;
  }
}

const DAMAGED_DATA_TEXT = 'Some data on this device was damaged. Please check that your last entries are still there.';

async function openFile(db: Db, name: string): Promise<void> {
  db.file = await openUndamaged(name, {
    build: (newFile) => buildSchema(newFile, db.alias),
    // From a damaged file with reference data, no rows are copied. The server sends all of it again if there is none,
    // but not if some rows are missing.
    rescue: db === sharedDb ? copySequences : copyReadableRows,
  });
}

let runningChanges = 0;

/** Runs one change after the other. Otherwise, two of them would create the same tables. */
const enqueueChange = createQueue();

/**
 * Runs work that opens, replaces or deletes database files. Meanwhile, reads and writes have to wait. They continue
 * after the last of these changes, if the databases that all users need are open.
 */
async function changeDatabases(change: () => Promise<void>): Promise<void> {
  runningChanges++;
  setDatabaseReady(false);
  try {
    // `loadXml` loads the description of all tables.
    await enqueueChange(() => parse.loadXml().then(change));
  } catch (error) {
    logError(error instanceof Error ? error.message : String(error));
    throw error;
  } finally {
    runningChanges--;
    setDatabaseReady(!runningChanges && !!dbBeforeSignIn.file && !!sharedDb.file);
  }
}

/** Opens the databases that all users need. If this rejects, it can be called again. */
export const open = (): Promise<void> =>
  changeDatabases(async () => {
    await openFile(dbBeforeSignIn, 'tavu.db');
    await openFile(sharedDb, 'codes.db');
  });

/**
 * Opens the database of a user, calls `prepare` for it, and then makes it the current one. Until then, the last user's
 * database stays the current one, because reads that are still running belong to that user. After an error, no user's
 * database is current, unless this one was already.
 */
export const openUserFile = (username: string, prepare: (db: Db) => Promise<void>): Promise<void> =>
  changeDatabases(async () => {
    const db = userDbs.get(username) ?? { alias: username };
    try {
      const fileName = userFileName(username);
      await openFile(db, fileName);
      await prepare(db);
      userDbs.set(username, db);
      currentUserDb = db;
      const wasDamaged = checkAndClearReplacedFlag(fileName);
      if (wasDamaged) events.emit('notice', { title: 'Damaged Data', text: DAMAGED_DATA_TEXT });
    } catch (error) {
      if (currentUserDb !== db) currentUserDb = undefined;
      throw error;
    }
  });

/** Opens the database of a user who isn't signed in, for example to send their pending changes. */
export async function openWithoutSwitching(username: string): Promise<Db> {
  const db = userDbs.get(username) ?? { alias: username };
  if (!db.file) await changeDatabases(() => openFile(db, userFileName(username)));
  userDbs.set(username, db);
  return db;
}

/** Returns the names of all users who have a database on this device. */
export async function userNames(): Promise<string[]> {
  const names = (await sql.listFiles()).flatMap((file) => userOfFile(file) ?? []);
  return [...new Set(names)].sort();
}

/** Deletes all database files of the device, including those of users who haven't signed in for a long time. */
export const deleteAllFiles = (): Promise<void> =>
  changeDatabases(async () => {
    for (const db of [dbBeforeSignIn, sharedDb, ...userDbs.values()]) db.file = undefined;
    userDbs.clear();
    currentUserDb = undefined;
    for (const name of await sql.listFiles()) await sql.remove(name);
    await folders.clear();
  });
