/*
 * Times `database.save` for single rows and `database.saveReceived` for 10,000 rows at once, each
 * against the same inserts in the plain database from `openDatabases`. `compare` alternates the
 * two, so both databases grow at the same pace.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the app saves and receives rows nearly as fast as plain SQLite', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { saved, received } = await appModules.evaluate(async ({ bench, database }) => {
    const runBareSql = await bench.openDatabases();
    const row = bench.createItem(17);
    const insertRow = bench.insertStatement(row);
    // `last_insert_rowid()` refers to the latest insert on the same connection, so this statement
    // has to run directly after `insertRow`.
    const insertLogEntry = {
      sql: "INSERT INTO Sync (stable, sid, sfk, sstatus) VALUES ('Remcost', last_insert_rowid(), ?, 'A')",
      values: [row.rpidnumber],
    };
    return {
      saved: await bench.compare(1000, {
        ours: () => bench.measureTime(() => database.save('Remcost', row)),
        bare: () => runBareSql([[insertRow, insertLogEntry]]),
      }),
      received: await bench.compare(5, {
        ours: () => bench.measureTime(() => database.saveReceived({ Remcost: Array(10_000).fill(row) })),
        bare: () => runBareSql([Array(10_000).fill(insertRow)]),
      }),
    };
  });
  reportRatio('One saved row with its log entry', saved, 1.5);
  reportRatio('10,000 received rows', received, 2.5);
});
