/*
 * Times `writeBackup` in the page for a tenth of the data and then for all of it. Both
 * measurements use one database that only grows, so the tenth has to be measured first. The two
 * times go to `reportRatio` with the number 12.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a backup of ten times as much data takes about ten times as long', async ({ phone }) => {
  test.setTimeout(300_000);
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, writeBackup }) => {
    await bench.openDatabases();
    const photo = { fitype: 'Photo', fidata: 'Ph0t'.repeat(50_000) };
    /** A tenth of the data is 10,000 items and 50 photos. */
    const addDataAndMeasure = async (tenths: number) => {
      await database.delm({ statements: [bench.fillJobsStatement(tenths * 10, 1000)] });
      for (let i = 0; i < tenths; i++) await database.save('File', Array(50).fill(photo));
      return bench.measureTime(() => writeBackup('BENCH', database.getDb()));
    };
    const tenth = await addDataAndMeasure(1);
    // The nine tenths join the one already stored: 10,000 + 90,000 items and 50 + 450 photos.
    return { whole: await addDataAndMeasure(9), tenth };
  });
  reportRatio('A backup of 100,000 rows and 500 photos', times, 12);
});
