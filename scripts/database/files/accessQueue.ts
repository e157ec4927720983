import { createQueue } from '#values/queue';
import { type Db, dbBeforeSignIn, getDb } from './files';
import { type AccessOptions, waitUntilReady } from './readiness';

/*
 * Reads and writes run in the order in which they were called. Writes run one after the other. A read waits for the
 * writes before it, and then has to start all of its statements at once, because the next write may follow.
 */
const enqueue = createQueue();
let lastWrite: Promise<unknown> = Promise.resolve();
let lastReadStart: Promise<unknown> = Promise.resolve();
let lockedDb: Db | undefined;

const MAX_READ_DELAY = 5_000;

/**
 * Without `givenDb`, returns the database that is current now, and not after the wait, because another user may sign in
 * meanwhile. But if nobody is signed in yet, the data belongs to the first user who signs in.
 */
export async function waitForDb(givenDb?: Db, options?: AccessOptions): Promise<Db> {
  const requestedDb = givenDb ?? getDb();
  await waitUntilReady(options);
  return !givenDb && requestedDb === dbBeforeSignIn ? getDb() : requestedDb;
}

export async function enqueueWrite<T>(db: Db | undefined, write: (db: Db) => Promise<T>): Promise<T> {
  const target = await waitForDb(db);
  const previousReadStart = lastReadStart;
  const result = enqueue(() => previousReadStart.then(() => write(target)));
  lastWrite = result.catch(() => {});
  return result;
}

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
 * them. The reads in `work` must pass the same `db`, otherwise they wait for the other writes. `work` must not await
 * `save`, `del` or `delm`, because these wait until `work` is done.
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
