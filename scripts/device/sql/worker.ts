import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { pause } from '../timing';
import { createEngine, type SqlHandlers } from './engine';
import { type SqlCause, SqlError, type SqlFailure } from './protocol';
import { reserve } from './reserve';

const POOL = {
  name: 'tavu',
  directory: '/tavu',
  initialCapacity: 12,
  // Without this, a second window that finds the files locked deletes them.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
};
const ATTEMPTS = 15;
const PAUSE = 200;
/** Each database needs a place for itself, its write-ahead log and a journal of its own. */
const PLACES_PER_FILE = 3;

/** Why the browser does not give its files to this window. */
const refusals: Record<string, SqlCause | undefined> = {
  NoModificationAllowedError: 'locked',
  InvalidStateError: 'locked',
  QuotaExceededError: 'full',
};

/** The library begins with a file made for a trial. A full device has no room for one, yet the files are there and well. */
function skipTrial(): void {
  const trial = { createSyncAccessHandle: async () => ({ close() {} }) };
  const folder = { getFileHandle: async () => trial, removeEntry: async () => undefined };
  Object.defineProperty(navigator.storage, 'getDirectory', {
    configurable: true,
    value: async () => {
      // Only once: whoever asks next gets the real folder.
      Reflect.deleteProperty(navigator.storage, 'getDirectory');
      return folder;
    },
  });
}

/** A window that was closed or reloaded a moment ago still holds the files for a short while. */
async function installPool(sqlite3: Sqlite3Static): Promise<SAHPoolUtil> {
  let isFull = false;
  for (let attempt = 1; ; attempt++) {
    try {
      if (isFull) skipTrial();
      return await sqlite3.installOpfsSAHPoolVfs(POOL);
    } catch (error) {
      const cause = refusals[(error as Error).name] ?? 'absent';
      const isHopeless = cause === 'full' ? isFull : cause !== 'locked';
      if (isHopeless || attempt === ATTEMPTS) throw new SqlError({ cause, message: String(error) });
      if (cause === 'full') isFull = true;
      else await pause(PAUSE);
    }
  }
}

/** SQLite hears of a failure, but not which one: the library only writes that to its log. */
let lastError: unknown;
Object.assign(globalThis, {
  sqlite3ApiConfig: {
    error(...parts: unknown[]) {
      lastError = parts.find((part) => part instanceof Error) ?? lastError;
    },
  },
});

async function start(): Promise<SqlHandlers> {
  const sqlite3 = await sqlite3InitModule();
  const pool = await installPool(sqlite3);
  const path = (file: string) => `/${file}`;
  const names = () =>
    pool
      .getFileNames()
      .map((name) => name.slice(1))
      .filter((name) => name.endsWith('.db'));
  return createEngine(sqlite3, {
    names,
    lastError: () => lastError,
    reserve,
    async open(file) {
      // A database that is there has its places: on a full device it must still open.
      await pool.reserveMinimumCapacity(new Set([...names(), file]).size * PLACES_PER_FILE);
      const db = new pool.OpfsSAHPoolDb(path(file));
      try {
        // No second connection is possible here, so the log needs no shared memory. A commit waits until the device has
        // really written it (synchronous=full, the default): a phone whose battery dies keeps what it has reported as saved.
        db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
        return db;
      } catch (error) {
        // Left open, a damaged file would count as locked from now on.
        db.close();
        throw error;
      }
    },
    remove(file) {
      // The log of an app that was killed would be played back into the next database of this name, so it goes first.
      for (const end of ['-wal', '-journal', '']) pool.unlink(path(file) + end);
    },
  });
}

let engine: Promise<SqlHandlers> | undefined;

const ready = (): Promise<SqlHandlers> => {
  engine ??= start().catch((error) => {
    engine = undefined;
    throw error;
  });
  return engine;
};

// At once, for it takes a while; whoever asks for a file hears of a failure.
ready().catch(() => {});

interface Request {
  id: number;
  op: keyof SqlHandlers;
  args: unknown[];
}

// One after the other, in the order asked: a read that follows a write sees it.
let turn: Promise<unknown> = Promise.resolve();

function described(error: unknown): SqlFailure {
  if (!(error instanceof SqlError)) return { cause: 'refused', message: String(error) };
  const { cause, message, step, results } = error;
  return { cause, message, step, results };
}

/** Without its files this thread does nothing more: the next one carries on, beginning with what has failed. */
let isOver = false;

self.onmessage = ({ data: { id, op, args } }: MessageEvent<Request>) => {
  turn = turn.then(async () => {
    if (isOver) return;
    try {
      const answer = await ((await ready())[op] as (...args: unknown[]) => Promise<unknown>)(...args);
      self.postMessage({ id, answer });
    } catch (error) {
      const failure = described(error);
      isOver = failure.cause === 'lost';
      self.postMessage({ id, failure });
    }
  });
};
