/*
 * Saves rows in an endless loop, kills the device in the middle of it, and compares the database
 * after a restart with the ids that the page had reported. The ids are collected in the test
 * process, so they outlive the page.
 */
import { appModulesOf, expect, test } from '../support/app';

test('after a crash, the device has each row that was reported as saved, with its entry in the change log', async ({
  device,
}) => {
  const page = await device.start();
  const savedIds: number[] = [];
  await page.exposeFunction('saved', (id: number) => void savedIds.push(id));
  const appModules = await appModulesOf(page);
  // The loop never ends by itself, so nothing waits for it. The kill makes the call fail, which is
  // expected and therefore ignored.
  void appModules
    .evaluate(async ({ database }) => {
      await database.open();
      await database.openUser('CRASH');
      for (;;) {
        const [id] = await database.save('Remcost', { rpidnumber: '100201', rcdesc: 'Sofa' });
        // Reported only after the save has resolved. A row whose save was just finishing at the
        // kill can exist without a report, so the check below allows additional rows.
        (window as unknown as { saved(id?: number): void }).saved(id);
      }
    })
    .catch(() => undefined);
  await expect.poll(() => savedIds.length).toBeGreaterThan(20);
  await device.kill();

  const restartedModules = await appModulesOf(await device.start());
  const { rowIds, loggedIds } = await restartedModules.evaluate(async ({ database }) => {
    await database.open();
    await database.openUser('CRASH');
    return {
      rowIds: (await database.q({ table: 'Remcost' })).map(({ tableID }) => tableID),
      loggedIds: (await database.q({ table: 'Sync' })).map(({ sid }) => Number(sid)),
    };
  });
  expect(rowIds).toEqual(expect.arrayContaining(savedIds));
  // Rows and log must match exactly and in the same order: neither a row without an entry nor an
  // entry without its row may remain.
  expect(loggedIds).toEqual(rowIds);
});
