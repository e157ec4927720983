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

export interface Db {
  /** "blank", "code" or the name of the user. */
  readonly alias: string;
  file?: SqlFile;
}

/** Is used while nobody has signed in yet. Its data is moved to the first user who does. */
export const dbBeforeSignIn: Db = { alias: 'blank' };
/** Has the reference data (settings, staff, catalogue and so on) and the translations, which all users share. */
export const sharedDb: Db = { alias: 'code' };

const userDbs = new Map<string, Db>();
let currentUserDb: Db | undefined;

/**
 * Returns the current user's database, or that of another user or of the reference data ("code"). If nobody has signed
 * in, or if this user's database hasn't been opened yet, returns `dbBeforeSignIn`.
 */
export function getDb(name?: string): Db {
  if (name === sharedDb.alias) return sharedDb;
  return (name === undefined ? currentUserDb : userDbs.get(name)) ?? dbBeforeSignIn;
}

export const isSharedTable = (table: string): boolean => table === 'Code' || table === 'Language';

export const dbOfTable = (table: string, db = getDb()): Db => (isSharedTable(table) ? sharedDb : db);

/** Runs the statements in one transaction: if one of them fails, nothing is changed. */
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
    // Damaged reference data isn't copied, because the server sends all of it again if there is none, but not if only
    // some rows are missing.
    rescue: db === sharedDb ? copySequences : copyReadableRows,
  });
}

let runningChanges = 0;

/** Without this queue, two changes would create the same tables. */
const enqueueChange = createQueue();

/** Reads and writes wait until the last change is done and the databases that all users need are open. */
async function changeDatabases(change: () => Promise<void>): Promise<void> {
  runningChanges++;
  setDatabaseReady(false);
  try {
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
 * Until `prepare` is done, the last user's database stays the current one, because reads that are still running belong
 * to that user. After an error, no user's database is current, unless this one was already.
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

/** For users who aren't signed in, but may still have pending changes. */
export async function openWithoutSwitching(username: string): Promise<Db> {
  const db = userDbs.get(username) ?? { alias: username };
  if (!db.file) await changeDatabases(() => openFile(db, userFileName(username)));
  userDbs.set(username, db);
  return db;
}

/** Returns all users who have a database on this device. */
export async function userNames(): Promise<string[]> {
  const names = (await sql.listFiles()).flatMap((file) => userOfFile(file) ?? []);
  return [...new Set(names)].sort();
}

export const deleteAllFiles = (): Promise<void> =>
  changeDatabases(async () => {
    for (const db of [dbBeforeSignIn, sharedDb, ...userDbs.values()]) db.file = undefined;
    userDbs.clear();
    currentUserDb = undefined;
    for (const name of await sql.listFiles()) await sql.remove(name);
    await folders.clear();
  });
