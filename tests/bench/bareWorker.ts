import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Statement } from '../../scripts/device/sql/sql';

/** The bare way: the same statements in a plain loop right beside the database, on files of the same kind. */
self.onmessage = async ({ data }: MessageEvent<{ schema: string; transactions: Statement[][] }>) => {
  const sqlite3 = await sqlite3InitModule();
  const pool = await sqlite3.installOpfsSAHPoolVfs({ name: 'bare', directory: '/bare', clearOnInit: true });
  const db = new pool.OpfsSAHPoolDb('/bare.db');
  db.exec('PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal;');
  db.exec(data.schema);
  const start = performance.now();
  for (const statements of data.transactions) {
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
      prepared.step();
      prepared.reset();
    }
    prepared?.finalize();
    db.exec('COMMIT');
  }
  const took = performance.now() - start;
  db.close();
  await pool.removeVfs();
  self.postMessage(took);
};
