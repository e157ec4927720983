import { createQueue } from '#values/queue';
import { type Db, dbBeforeSignIn, getDb } from './files';
import { type AccessOptions, waitUntilReady } from './readiness';

/*
 * Reads and writes of the database run in the order in which they were called. Writes run one after the other. A read
 * waits for the writes that were called before it. It then has to start all of its statements at once, because the next
 * write may follow.
 */
const enqueue = createQueue();
let lastWrite: Promise<unknown> = Promise.resolve();
/** Resolves when the last read starts. */
let lastReadStart: Promise<unknown> = Promise.resolve();
/** The database for which `lockWritesWhile` makes all writes wait at the moment. */
let lockedDb: Db | undefined;

/** In milliseconds. The longest time that a read waits while the writes are locked. */
const MAX_READ_DELAY = 5_000;

/**
 * Waits until the databases are open. Returns the given one, or the one that is current when this is called. It doesn't
 * return the one that is current afterwards, because another user may have signed in meanwhile. But if nobody was
 * signed in before, the data belongs to the first user who does.
 */
export async function waitForDb(givenDb?: Db, options?: AccessOptions): Promise<Db> {
  const requestedDb = givenDb ?? getDb();
  await waitUntilReady(options);
  return !givenDb && requestedDb === dbBeforeSignIn ? getDb() : requestedDb;
}

/** Runs a write after all reads and writes that were called before it. */
export async function enqueueWrite<T>(db: Db | undefined, write: (db: Db) => Promise<T>): Promise<T> {
  const target = await waitForDb(db);
  const previousReadStart = lastReadStart;
  const result = enqueue(() => previousReadStart.then(() => write(target)));
  lastWrite = result.catch(() => {});
  return result;
}

/**
 * Runs a read of the database after all writes that were called before it. Several reads may run at the same time.
 *
 * While `lockWritesWhile` runs some work, all other writes wait. The reads of this work don't wait for them, if they
 * pass the locked database as `db`.
 */
export async function enqueueRead<T>(
  { db, ...options }: AccessOptions & { db?: Db },
  read: (db: Db) => Promise<T>,
): Promise<T> {
  const target = await waitForDb(db, options);
  const isReadByLockingWork = db && db === lockedDb;
  if (isReadByLockingWork) return read(target);
  lastReadStart = new Promise((resolve) => {
    void lastWrite.then(resolve);
    // If the locking work forgets to pass `db`, its own read waits here for writes that wait until the work is done.
    // The timeout ends this deadlock.
    if (lockedDb) setTimeout(resolve, MAX_READ_DELAY);
  });
  await lastReadStart;
  return read(target);
}

/**
 * Makes all other writes wait while `work` runs, so that `work` can read rows and then write something that depends on
 * them. When `work` reads, it must pass the same `db`. Otherwise its reads would wait for the other writes.
 */
export async function lockWritesWhile<T>(db: Db, work: () => Promise<T>): Promise<T> {
  await waitUntilReady({ force: true, nowait: true }); // continues at once, even while a database is being opened
  return enqueue(async () => {
    lockedDb = db;
    try {
      return await work();
    } finally {
      lockedDb = undefined;
    }
  });
}
