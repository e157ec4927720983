/*
 * Compares `database.save` and `database.saveReceived` with the same inserts through `bare`, in
 * 1,000 rounds of one row and 5 rounds of 10,000. The medians go to `report`.
 */
import { test } from '../onDisk';
import { report } from '../report';

test('saved and received rows', async ({ phone }) => {
  const tavu = await phone.tavu();
  const { saved, received } = await tavu.evaluate(async ({ bench, database }) => {
    const bare = await bench.openBoth();
    const row = bench.item(17);
    const insert = bench.insertOf(row);
    // The id comes from the insert directly before it, so `log` has to stay behind `insert` in the
    // pair.
    const log = {
      sql: "INSERT INTO Sync (stable, sid, sfk, sstatus) VALUES ('Remcost', last_insert_rowid(), ?, 'A')",
      values: [row.rpidnumber],
    };
    return {
      saved: await bench.compare(1000, {
        ours: () => bench.timed(() => database.save('Remcost', row)),
        bare: () => bare([[insert, log]]),
      }),
      received: await bench.compare(5, {
        ours: () => bench.timed(() => database.saveReceived({ Remcost: Array(10_000).fill(row) })),
        bare: () => bare([Array(10_000).fill(insert)]),
      }),
    };
  });
  report('One saved row with its log entry', saved, 1.5);
  report('10,000 received rows', received, 2.5);
});
