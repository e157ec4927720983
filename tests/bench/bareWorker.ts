import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm';
import { createBinder } from '#device/sql/binder';
import type { Statement } from '#device/sql/sql';

async function open(): Promise<[Database, ReturnType<typeof createBinder>]> {
  const sqlite3 = await sqlite3InitModule();
  const pool = await sqlite3.installOpfsSAHPoolVfs({ name: 'bare', directory: '/bare', clearOnInit: true });
  const db = new pool.OpfsSAHPoolDb('/bare.db');
  db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
  return [db, createBinder(sqlite3)];
}

const opened = open();

/** The bare way: the same statements in a plain loop right beside the database, on files of the same kind. */
function run([db, bind]: Awaited<typeof opened>, statements: readonly Statement[]): void {
  db.exec('BEGIN');
  let text = '';
  let prepared: ReturnType<typeof db.prepare> | undefined;
  for (const { sql, values } of statements) {
    if (sql !== text || !prepared) {
      prepared?.finalize();
      prepared = db.prepare(sql);
      text = sql;
    }
    if (values) bind(prepared, values);
    while (prepared.step()) prepared.get([]);
    prepared.reset(true);
  }
  prepared?.finalize();
  db.exec('COMMIT');
}

self.onmessage = async ({ data }: MessageEvent<Statement[][]>) => {
  const database = await opened;
  const start = performance.now();
  for (const statements of data) run(database, statements);
  self.postMessage(performance.now() - start);
};
