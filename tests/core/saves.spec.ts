import { appModulesOf, expect, test } from '../support/app';

test('what was reported as saved is there after a crash, with its entry in the change log', async ({ device }) => {
  const page = await device.start();
  const reported: number[] = [];
  await page.exposeFunction('saved', (id: number) => void reported.push(id));
  const appModules = await appModulesOf(page);
  void appModules
    .evaluate(async ({ database }) => {
      await database.open();
      await database.openUser('CRASH');
      for (;;) {
        const [id] = await database.save('Remcost', { rpidnumber: '100201', rcdesc: 'Sofa' });
        (window as unknown as { saved(id?: number): void }).saved(id);
      }
    })
    .catch(() => undefined);
  await expect.poll(() => reported.length).toBeGreaterThan(20);
  await device.kill();

  const reopened = await appModulesOf(await device.start());
  const { rows, entries } = await reopened.evaluate(async ({ database }) => {
    await database.open();
    await database.openUser('CRASH');
    return {
      rows: (await database.q({ table: 'Remcost' })).map(({ tableID }) => tableID),
      entries: (await database.q({ table: 'Sync' })).map(({ sid }) => Number(sid)),
    };
  });
  expect(rows).toEqual(expect.arrayContaining(reported));
  expect(entries).toEqual(rows);
});
