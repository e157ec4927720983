import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm';
import type { Statement } from '#device/sql/sql';

async function open(): Promise<Database> {
  const sqlite3 = await sqlite3InitModule();
  const pool = await sqlite3.installOpfsSAHPoolVfs({ name: 'bare', directory: '/bare', clearOnInit: true });
  const db = new pool.OpfsSAHPoolDb('/bare.db');
  db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
  return db;
}

const opened = open();

/** The bare way: the same statements in a plain loop right beside the database, on files of the same kind. */
function run(db: Database, statements: readonly Statement[]): void {
  db.exec('BEGIN');
  let text = '';
  let prepared: ReturnType<typeof db.prepare> | undefined;
  for (const { sql, values } of statements) {
    if (sql !== text || !prepared) {
      prepared?.finalize();
      prepared = db.prepare(sql);
      text = sql;
    }
    if (values?.length) prepared.bind([...values]);
    while (prepared.step()) prepared.get([]);
    prepared.reset();
  }
  prepared?.finalize();
  db.exec('COMMIT');
}

self.onmessage = async ({ data }: MessageEvent<Statement[][]>) => {
  const db = await opened;
  const start = performance.now();
  for (const statements of data) run(db, statements);
  self.postMessage(performance.now() - start);
};
