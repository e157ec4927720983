import { createQueue } from '#values/queue';
import { type Db, getDb, startDb } from './files';
import { type AccessOptions, waitUntilReady } from './readiness';

/*
 * Work is done in the order in which it was asked for, whether or not anybody waits for it. Writes go one by one.
 * A read waits for the writes before it and must then hand over all its statements at once, ahead of the next write.
 */
const inTurn = createQueue();
let written: Promise<unknown> = Promise.resolve();
let read: Promise<unknown> = Promise.resolve();
let held: Db | undefined;

/** A holder whose read does not name his database would wait for ever: for writes that wait for him. */
const LONGEST_WAIT = 5_000;

/**
 * Answers the database that was current when this was asked for, unless one is named: once statements may run, it may be
 * a colleague's. What was asked for before anybody had signed in is the first user's.
 */
export async function waitForDb(named?: Db, entry?: AccessOptions): Promise<Db> {
  const asked = named ?? getDb();
  await waitUntilReady(entry);
  return !named && asked === startDb ? getDb() : asked;
}

export async function enqueueWrite<T>(db: Db | undefined, work: (db: Db) => Promise<T>): Promise<T> {
  const target = await waitForDb(db);
  const readsBefore = read;
  const own = inTurn(() => readsBefore.then(() => work(target)));
  written = own.catch(() => {});
  return own;
}

export async function enqueueRead<T>(
  { db, ...entry }: AccessOptions & { db?: Db },
  work: (db: Db) => Promise<T>,
): Promise<T> {
  const target = await waitForDb(db, entry);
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
export async function lockWritesWhile<T>(db: Db, work: () => Promise<T>): Promise<T> {
  await waitUntilReady({ force: true, nowait: true });
  return inTurn(async () => {
    held = db;
    try {
      return await work();
    } finally {
      held = undefined;
    }
  });
}
