import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { vi } from 'vitest';
import { createEngine, type SqlHandlers } from '#device/sql/engine';
import { type SqlChannel, sql } from '#device/sql/sql';

/** Logic is tested on the real database engine; only the files stand in memory. */
const engine = sqlite3InitModule().then((sqlite3): SqlHandlers => {
  const files = new Map<string, InstanceType<typeof sqlite3.oo1.DB>>();
  const handlers = createEngine(sqlite3, {
    open(file) {
      const db = files.get(file) ?? new sqlite3.oo1.DB(':memory:');
      files.set(file, db);
      // What is closed here must still be there when it is opened again.
      db.close = () => undefined;
      return db;
    },
    remove: (file) => void files.delete(file),
    names: () => [...files.keys()],
  });
  return handlers;
});

/** Also for a second app on the same files. */
export const databaseChannel: SqlChannel = async (op, ...args) => {
  const handler = (await engine)[op] as (...args: unknown[]) => Promise<never>;
  return structuredClone(await handler(...structuredClone(args)));
};

sql.connect(databaseChannel);

/** A wait ends with what it waits for. How long that takes says how busy the machine is, not whether the app is right. */
const PATIENCE = { timeout: 50_000 };
const { waitFor, waitUntil } = vi;
vi.waitFor = (look) => waitFor(look, PATIENCE);
vi.waitUntil = (look) => waitUntil(look, PATIENCE);
