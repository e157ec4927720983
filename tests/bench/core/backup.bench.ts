import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the time of a backup grows in step with its size', async ({ phone }) => {
  test.setTimeout(300_000);
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, writeBackup }) => {
    await bench.openDatabases();
    const photo = { fitype: 'Photo', fidata: 'Ph0t'.repeat(50_000) };
    const withMore = async (tenths: number) => {
      await database.delm({ statements: [bench.fillJobsStatement(tenths * 10, 1000)] });
      for (let i = 0; i < tenths; i++) await database.save('File', Array(50).fill(photo));
      return bench.measureTime(() => writeBackup('BENCH', database.getDb()));
    };
    const tenth = await withMore(1);
    return { whole: await withMore(9), tenth };
  });
  reportRatio('A backup of 100,000 rows and 500 photos', times, 12);
});
