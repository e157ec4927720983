import { test } from '../onDisk';
import { reportRatio } from '../report';

test('saved and received rows', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { saved, received } = await appModules.evaluate(async ({ bench, database }) => {
    const bare = await bench.openDatabases();
    const row = bench.createItem(17);
    const insert = bench.insertStatement(row);
    const log = {
      sql: "INSERT INTO Sync (stable, sid, sfk, sstatus) VALUES ('Remcost', last_insert_rowid(), ?, 'A')",
      values: [row.rpidnumber],
    };
    return {
      saved: await bench.compare(1000, {
        ours: () => bench.measureTime(() => database.save('Remcost', row)),
        bare: () => bare([[insert, log]]),
      }),
      received: await bench.compare(5, {
        ours: () => bench.measureTime(() => database.saveReceived({ Remcost: Array(10_000).fill(row) })),
        bare: () => bare([Array(10_000).fill(insert)]),
      }),
    };
  });
  reportRatio('One saved row with its log entry', saved, 1.5);
  reportRatio('10,000 received rows', received, 2.5);
});
