import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { pause } from '../timing';
import { createEngine, type SqlHandlers } from './engine';
import { type SqlCause, SqlError, type SqlFailure } from './protocol';
import { reserve } from './reserve';

/*
 * The worker that opens the database files. They are in the browser's private file system. The SQLite package keeps a
 * pool of files there, whose names have nothing to do with the databases, and reuses them.
 */

const POOL_OPTIONS = {
  name: 'tavu',
  directory: '/tavu',
  initialCapacity: 12,
  // Without this, a second window that finds the files locked deletes them.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
};
const MAX_ATTEMPTS = 15;
/** In milliseconds. */
const RETRY_DELAY = 200;
/** A database consists of its own file, its write-ahead log, and sometimes a journal. */
const FILES_PER_DATABASE = 3;

/** For errors while the pool is opened. Later, an `InvalidStateError` means that the system has closed the files. */
const causesByErrorName: Record<string, SqlCause | undefined> = {
  NoModificationAllowedError: 'locked',
  InvalidStateError: 'locked',
  QuotaExceededError: 'full',
};

/**
 * The SQLite package first creates a trial file, to check what the browser supports. On a full device this would fail,
 * although the existing databases can still be opened.
 */
function skipTrialFile(): void {
  const trialFile = { createSyncAccessHandle: async () => ({ close() {} }) };
  const trialFolder = { getFileHandle: async () => trialFile, removeEntry: async () => undefined };
  Object.defineProperty(navigator.storage, 'getDirectory', {
    configurable: true,
    value: async () => {
      // Only the first call gets the fake folder. Deleting the property restores the browser's own function.
      Reflect.deleteProperty(navigator.storage, 'getDirectory');
      return trialFolder;
    },
  });
}

/** Retries if the files are locked, because a window that was just closed still locks them for a moment. */
async function installPool(sqlite3: Sqlite3Static): Promise<SAHPoolUtil> {
  let isFull = false;
  for (let attempt = 1; ; attempt++) {
    try {
      if (isFull) skipTrialFile();
      return await sqlite3.installOpfsSAHPoolVfs(POOL_OPTIONS);
    } catch (error) {
      const cause = causesByErrorName[(error as Error).name] ?? 'absent';
      const canRetry = cause === 'full' ? !isFull : cause === 'locked';
      if (!canRetry || attempt === MAX_ATTEMPTS) throw new SqlError({ cause, message: String(error) });
      if (cause === 'full') isFull = true;
      else await pause(RETRY_DELAY);
    }
  }
}

/**
 * SQLite only reports that there was an error. The package writes the browser's own error to its log, so the app
 * replaces the function with which it does that.
 */
let lastError: unknown;
Object.assign(globalThis, {
  sqlite3ApiConfig: {
    error(...logged: unknown[]) {
      lastError = logged.find((part) => part instanceof Error) ?? lastError;
    },
  },
});

async function start(): Promise<SqlHandlers> {
  const sqlite3 = await sqlite3InitModule();
  const pool = await installPool(sqlite3);
  const pathOf = (file: string) => `/${file}`;
  const listDatabases = () =>
    pool
      .getFileNames()
      .map((path) => path.slice(1))
      .filter((file) => file.endsWith('.db'));
  return createEngine(sqlite3, {
    names: listDatabases,
    lastError: () => lastError,
    reserve,
    async open(file) {
      // For an existing database, the pool is already large enough. So it can be opened even on a full device.
      await pool.reserveMinimumCapacity(new Set([...listDatabases(), file]).size * FILES_PER_DATABASE);
      const db = new pool.OpfsSAHPoolDb(pathOf(file));
      try {
        // Only this worker uses the database, so the write-ahead log needs no shared memory. A commit waits until the
        // data is really on the disk (synchronous=full, the default). So no saved data is lost if the battery dies.
        db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
        return db;
      } catch (error) {
        // Close a damaged file, because it would count as locked otherwise.
        db.close();
        throw error;
      }
    },
    remove(file) {
      // Delete the write-ahead log first. If the app ended in between, SQLite would otherwise apply the log to the next
      // database with this name.
      for (const suffix of ['-wal', '-journal', '']) pool.unlink(pathOf(file) + suffix);
    },
  });
}

let engine: Promise<SqlHandlers> | undefined;

const getEngine = (): Promise<SqlHandlers> => {
  engine ??= start().catch((error) => {
    engine = undefined;
    throw error;
  });
  return engine;
};

// Start immediately, because this takes a while. If it fails, the first request tries again and reports the error.
getEngine().catch(() => {});

interface Request {
  id: number;
  op: keyof SqlHandlers;
  args: unknown[];
}

/** Requests run one after the other, so that a read returns what was written before it. */
let lastRequest: Promise<unknown> = Promise.resolve();

/** An `SqlError` would lose its properties when it is sent to the page. */
function toFailure(error: unknown): SqlFailure {
  if (!(error instanceof SqlError)) return { cause: 'refused', message: String(error) };
  const { cause, message, statementIndex, results } = error;
  return { cause, message, statementIndex, results };
}

/** This worker then ignores all further requests, because the page sends them to a new one. */
let hasLostFiles = false;

self.onmessage = ({ data: { id, op, args } }: MessageEvent<Request>) => {
  lastRequest = lastRequest.then(async () => {
    if (hasLostFiles) return;
    try {
      const handler = (await getEngine())[op] as (...args: unknown[]) => Promise<unknown>;
      const result = await handler(...args);
      self.postMessage({ id, result });
    } catch (error) {
      const failure = toFailure(error);
      hasLostFiles = failure.cause === 'lost';
      self.postMessage({ id, failure });
    }
  });
};
