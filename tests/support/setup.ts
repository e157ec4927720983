import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { vi } from 'vitest';
import { createEngine, type SqlHandlers } from '#device/sql/engine';
import { type SqlChannel, sql } from '#device/sql/sql';

/** The app's real database engine for tests without a browser. Only its files are different: they are in memory. */
const engine = sqlite3InitModule().then((sqlite3): SqlHandlers => {
  const databases = new Map<string, InstanceType<typeof sqlite3.oo1.DB>>();
  const handlers = createEngine(sqlite3, {
    open(fileName) {
      const db = databases.get(fileName) ?? new sqlite3.oo1.DB(':memory:');
      databases.set(fileName, db);
      // A database in memory would lose its rows when it is closed, so keep it open.
      db.close = () => undefined;
      return db;
    },
    remove: (fileName) => void databases.delete(fileName),
    names: () => [...databases.keys()],
  });
  return handlers;
});

/**
 * Stands in for the channel to the app's database worker. Tests that start a second app connect it to the same channel,
 * so that it finds the same data.
 */
export const databaseChannel: SqlChannel = async (operation, ...args) => {
  const handler = (await engine)[operation] as (...args: unknown[]) => Promise<never>;
  return structuredClone(await handler(...structuredClone(args)));
};

sql.setChannel(databaseChannel);

/** Tests wait long for a result, because a busy machine is slow, and that is no fault of the app. */
const WAIT_OPTIONS = { timeout: 50_000 };
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback) => waitFor(callback, WAIT_OPTIONS);
vi.waitUntil = (callback) => waitUntil(callback, WAIT_OPTIONS);
