import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm';
import { createBinder } from '#device/sql/binder';
import type { Statement } from '#device/sql/sql';

async function openDatabase(): Promise<[Database, ReturnType<typeof createBinder>]> {
  const sqlite3 = await sqlite3InitModule();
  const pool = await sqlite3.installOpfsSAHPoolVfs({ name: 'bare', directory: '/bare', clearOnInit: true });
  const db = new pool.OpfsSAHPoolDb('/bare.db');
  db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
  return [db, createBinder(sqlite3)];
}

const opening = openDatabase();

/** Uses the same kind of files as the app, and prepares a statement only once if the next one has the same text. */
function runTransaction([db, bind]: Awaited<typeof opening>, statements: readonly Statement[]): void {
  db.exec('BEGIN');
  let preparedText = '';
  let preparedStatement: ReturnType<typeof db.prepare> | undefined;
  for (const { sql, values } of statements) {
    if (sql !== preparedText || !preparedStatement) {
      preparedStatement?.finalize();
      preparedStatement = db.prepare(sql);
      preparedText = sql;
    }
    if (values) bind(preparedStatement, values);
    while (preparedStatement.step()) preparedStatement.get([]);
    preparedStatement.reset(true);
  }
  preparedStatement?.finalize();
  db.exec('COMMIT');
}

self.onmessage = async ({ data }: MessageEvent<Statement[][]>) => {
  const database = await opening;
  const start = performance.now();
  for (const statements of data) runTransaction(database, statements);
  self.postMessage(performance.now() - start);
};
