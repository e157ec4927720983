import { type App, HANDLE, test } from '../app';
import { report } from './report';

test('inserted rows', async ({ page }) => {
  await page.goto('/');
  const { many, single } = await page.evaluate(async (handle) => {
    const { sql, bareSql }: App = await import(handle);
    const schema =
      'CREATE TABLE item (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT, room TEXT); CREATE TABLE log (id INTEGER PRIMARY KEY AUTOINCREMENT, row TEXT)';
    const insert = { sql: 'INSERT INTO item (name, room) VALUES (?, ?)', values: ['Sofa, three seats', 'Living room'] };
    const log = { sql: 'INSERT INTO log (row) VALUES (last_insert_rowid())' };
    const file = await sql.open('bench.db');
    await file.run(schema.split('; ').map((text) => ({ sql: text })));

    const measured = async (transactions: (typeof insert | typeof log)[][]) => {
      const start = performance.now();
      for (const statements of transactions) await file.run(statements);
      return { ours: performance.now() - start, bare: await bareSql(schema, transactions) };
    };
    return {
      many: await measured([Array(10_000).fill(insert)]),
      single: await measured(Array(100).fill([insert, log])),
    };
  }, HANDLE);
  report('10,000 rows inserted in one batch', many.ours, many.bare, 2);
  report('100 rows saved one by one with their log entry', single.ours, single.bare, 1.5);
});
