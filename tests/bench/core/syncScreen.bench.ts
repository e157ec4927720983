/*
 * Times how long the sync page takes to show its first entry with 10,000 pending changes and with
 * 100. Each timer first leaves the page and refills the `Sync` table, so the rounds can alternate
 * between the two amounts.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the sync page opens fast with 10,000 pending changes', async ({ phone }) => {
  await phone.startWork();
  await phone.expectAllSent();
  await phone.open('sync.html');
  await phone.setOffline(true);
  const times = await (await phone.appModules()).evaluate(({ bench, database, navigate }) => {
    const measureOpeningWith = (changeCount: number) => async () => {
      await navigate.toPage('about.html');
      await database.clearSyncTable();
      // Writes the log entries directly, without items behind them. Odd numbers belong to R10234
      // and even ones to R10251.
      await database.qp({
        query: `WITH RECURSIVE line (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM line WHERE n < ${changeCount})
          INSERT INTO Sync (stable, sid, sfk, sstatus) SELECT 'Remcost', n, iif(n % 2, 'R10234', 'R10251'), 'A' FROM line`,
      });
      return bench.measureTime(async () => {
        await navigate.toPage('sync.html');
        while (!document.querySelector('#syncList .item')) await new Promise(requestAnimationFrame);
      });
    };
    return bench.compare(7, { many: measureOpeningWith(10_000), few: measureOpeningWith(100) });
  });
  reportRatio('The sync screen with 10,000 changes, and with 100', times, 3);
});
