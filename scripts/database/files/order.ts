import { turns } from '#values/turns';
import { type Db, getDb, start } from './files';
import { type Admission, admit } from './gate';

/*
 * Work is done in the order in which it was asked for, whether or not anybody waits for it. Writes go one by one.
 * A read waits for the writes before it and must then hand over all its statements at once, ahead of the next write.
 */
const inTurn = turns();
let written: Promise<unknown> = Promise.resolve();
let read: Promise<unknown> = Promise.resolve();
let held: Db | undefined;

/** A holder whose read does not name his database would wait for ever: for writes that wait for him. */
const LONGEST_WAIT = 5_000;

/**
 * Answers the database that was current when this was asked for, unless one is named: once statements may run, it may be
 * a colleague's. What was asked for before anybody had signed in is the first user's.
 */
export async function enter(named?: Db, entry?: Admission): Promise<Db> {
  const asked = named ?? getDb();
  await admit(entry);
  return !named && asked === start ? getDb() : asked;
}

export async function writeInTurn<T>(db: Db | undefined, work: (db: Db) => Promise<T>): Promise<T> {
  const target = await enter(db);
  const readsBefore = read;
  const own = inTurn(() => readsBefore.then(() => work(target)));
  written = own.catch(() => {});
  return own;
}

export async function readInTurn<T>(
  { db, ...entry }: Admission & { db?: Db },
  work: (db: Db) => Promise<T>,
): Promise<T> {
  const target = await enter(db, entry);
  if (db && db === held) return work(target);
  read = new Promise((resolve) => {
    void written.then(resolve);
    if (held) setTimeout(resolve, LONGEST_WAIT);
  });
  await read;
  return work(target);
}

/**
 * Keeps writers waiting while somebody reads in order to write. The holder's own reads name `db`:
 * that lets them pass the waiting writes.
 */
export async function hold<T>(db: Db, work: () => Promise<T>): Promise<T> {
  await admit({ force: true, nowait: true });
  return inTurn(async () => {
    held = db;
    try {
      return await work();
    } finally {
      held = undefined;
    }
  });
}
