/*
 * Compares the app's own ways of storing rows with bare SQL, for 100 single saves and for 10,000
 * received rows. Everything runs in the page: the app's database is opened, its table definitions
 * are read, and the same row is then written by both sides. The bare runs get these definitions as
 * their schema and follow after the app's runs.
 */
import { type App, HANDLE, test } from '../app';
import { report } from './report';

test('inserted rows', async ({ page }) => {
  await page.goto('/');
  const { many, single } = await page.evaluate(async (handle) => {
    // The function is executed in the page and can't see the imports of the test, so it gets the
    // modules through the handle.
    const { database, sql, bareSql }: App = await import(handle);
    await database.open();
    await database.openUser('BENCH');
    const file = await sql.open('BENCH.db');
    // The condition on `sql` skips indexes that SQLite creates by itself, for they have no
    // statement to repeat.
    const [built] = await file.run([
      { sql: "SELECT sql FROM sqlite_master WHERE tbl_name IN ('Remcost', 'Sync') AND sql IS NOT NULL" },
    ]);
    const schema = (built?.rows ?? []).map((row) => row.sql).join(';');

    const row = {
      rpidnumber: '100201',
      rctype: 'Furniture',
      rcno: '17',
      rcactuals: 'A',
      rcdesc: 'Sofa, three seats',
      rcroom: 'Living room',
      rcqty: '1',
      rccube: '1.25',
      rccubetot: '1.25',
      rckgs: '85',
      rckgstotal: '85',
      rccondition: 'Scratched, worn',
      rcbarcode: '4006381333931',
      rcpacker: 'KB',
      rcdate: '05/03/24',
      rcdateiso: '2024-03-05',
    };
    // An array in a template string becomes a list with commas, so the 16 keys give 16 column
    // names and 16 question marks in the same order.
    const insert = {
      sql: `INSERT INTO Remcost (${Object.keys(row)}) VALUES (${Object.keys(row).map(() => '?')})`,
      values: Object.values(row),
    };
    const log = {
      sql: "INSERT INTO Sync (stable, sid, sfk, sstatus) VALUES ('Remcost', last_insert_rowid(), ?, 'A')",
      values: [row.rpidnumber],
    };
    const timed = async (work: () => Promise<unknown>) => {
      const start = performance.now();
      await work();
      return performance.now() - start;
    };
    // Both begin with empty tables: one by one first, for a file that holds thousands of rows takes longer to commit.
    const single = await timed(async () => {
      for (let i = 0; i < 100; i++) await database.save('Remcost', row);
    });
    const many = await timed(() => database.saveReceived({ Remcost: Array(10_000).fill(row) }));
    // The grouping mirrors the app's calls: 100 groups of a row and its log entry, against a
    // single group of 10,000 rows.
    return {
      single: { ours: single, bare: await bareSql(schema, Array(100).fill([insert, log])) },
      many: { ours: many, bare: await bareSql(schema, [Array(10_000).fill(insert)]) },
    };
  }, HANDLE);
  report('100 rows saved with their log entry', single.ours, single.bare, 1.5);
  report('10,000 received rows', many.ours, many.bare, 2);
});
