import { folders } from '#device/folders';
import { type SqlFile, type SqlResult, type Statement, sql } from '#device/sql/sql';
import { events } from '#session/events';
import { createQueue } from '#values/queue';
import { logError } from '../log';
import { parse } from '../map/parse';
import { openUndamaged, recordDamageOrThrow, takeReplacedMark } from './damage';
import { updateFileTableVersion } from './fileChanges';
import { setDatabaseReady } from './readiness';
import { copyReadableRows, copySequences } from './rescue';
import { buildSchema } from './schema';
import { userFileName, userOfFile } from './userFile';

/** A database of this device: pass it on wherever work must stay with the database it began in. */
export interface Db {
  /** "blank", "code" or the user's name. */
  readonly alias: string;
  /** There once the file is open. */
  file?: SqlFile;
}

/** Holds the work of nobody yet: what is written before the first login moves to that user. */
export const startDb: Db = { alias: 'blank' };
/** Codes and languages are the same for every user of the device. */
export const codesDb: Db = { alias: 'code' };

const users = new Map<string, Db>();
let user: Db | undefined;

/** "code", a user's name, or nothing for the current database; the start database when there is none of that name. */
export function getDb(name?: string): Db {
  if (name === codesDb.alias) return codesDb;
  return (name === undefined ? user : users.get(name)) ?? startDb;
}

export const isCodeTable = (table: string): boolean => table === 'Code' || table === 'Language';

/** Where the rows of a table are, for whoever works on the data of `db`. */
export const dbOfTable = (table: string, db = getDb()): Db => (isCodeTable(table) ? codesDb : db);

export async function runStatements({ file, alias }: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  if (!file) throw new Error(`The database "${alias}" is not open.`);
  try {
    const results = await file.run(statements);
    updateFileTableVersion(statements);
    return results;
  } catch (error) {
    recordDamageOrThrow(file.name, error);
    throw error;
  }
}

const DAMAGED = 'Some data on this device was damaged. Please check that your last entries are still there.';

async function openFile(db: Db, name: string): Promise<void> {
  db.file = await openUndamaged(name, {
    build: (built) => buildSchema(built, db.alias),
    // The office sends all codes again: half of them would be worse than none.
    rescue: db === codesDb ? copySequences : copyReadableRows,
  });
}

let openings = 0;

/** Two at once would build the same tables. */
const inTurn = createQueue();

/** Keeps statements waiting until no opening is under way; then they run if the databases of all users are there. */
async function whileClosed(work: () => Promise<void>): Promise<void> {
  openings++;
  setDatabaseReady(false);
  try {
    await inTurn(() => parse.loadXml().then(work));
  } catch (error) {
    logError(error instanceof Error ? error.message : String(error));
    throw error;
  } finally {
    openings--;
    setDatabaseReady(!openings && !!startDb.file && !!codesDb.file);
  }
}

/** Opens what every user needs. Rejects when the device refuses; it can then be called again. */
export const open = (): Promise<void> =>
  whileClosed(async () => {
    await openFile(startDb, 'tavu.db');
    await openFile(codesDb, 'codes.db');
  });

/**
 * Opens the user's database and makes it the current one, once `prepare` has done its part. Until then the last one's is:
 * what is still asked for is about his data. When it fails, nobody's is, unless it was his already.
 */
export const openUserFile = (name: string, prepare: (db: Db) => Promise<void>): Promise<void> =>
  whileClosed(async () => {
    const db = users.get(name) ?? { alias: name };
    try {
      const file = userFileName(name);
      await openFile(db, file);
      await prepare(db);
      users.set(name, db);
      user = db;
      if (takeReplacedMark(file)) events.emit('notice', { title: 'Damaged Data', text: DAMAGED });
    } catch (error) {
      if (user !== db) user = undefined;
      throw error;
    }
  });

/** The data of somebody who does not work now. */
export async function openWithoutSwitching(name: string): Promise<Db> {
  const db = users.get(name) ?? { alias: name };
  if (!db.file) await whileClosed(() => openFile(db, userFileName(name)));
  users.set(name, db);
  return db;
}

/** The names under which people have data on this device. */
export const userNames = async (): Promise<string[]> =>
  [...new Set((await sql.listFiles()).flatMap((file) => userOfFile(file) ?? []))].sort();

/** Deletes every database file of the device, those of users who never came back included. */
export const deleteAllFiles = (): Promise<void> =>
  whileClosed(async () => {
    for (const db of [startDb, codesDb, ...users.values()]) db.file = undefined;
    users.clear();
    user = undefined;
    for (const name of await sql.listFiles()) await sql.remove(name);
    await folders.clear();
  });
