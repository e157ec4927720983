/*
 * Checks that the stored data survives a killed app, a second window, a damaged file and a full
 * device. Most of the tests work on a database of their own, "kill.db", and compare its number of
 * rows before and after the trouble. Where a failure is expected, the cause of the error is turned
 * into a string inside the page, so that the test can compare it.
 */
import type { Page } from '@playwright/test';
import { appModulesOf, expect, test, waitForServiceWorker } from '../support/app';
import { addressWithRealFiles, limitFreeStorage } from '../support/device';

const BATCH_SIZE = 60_000;

/** The login form is visible before the databases are open. */
async function expectStarted(page: Page): Promise<void> {
  await expect(page.getByLabel('Username')).toBeVisible();
  // The promise settles inside the page, and evaluate waits for it, so the databases are open when
  // this returns.
  await (await appModulesOf(page)).evaluate(({ startup }) => startup.ready);
}

/**
 * Creates the table if it is absent, so this works on a new device as well as after a restart. It
 * must run before rows are inserted, because the insertions rely on the table.
 */
const countRows = async (page: Page) =>
  (await appModulesOf(page)).evaluate(async ({ sql }) => {
    const [creationResult, countResult] = await (await sql.open('kill.db')).run([
      { sql: 'CREATE TABLE IF NOT EXISTS item (id INTEGER PRIMARY KEY, text TEXT)' },
      { sql: 'SELECT count(*) AS n FROM item' },
    ]);
    return creationResult && countResult?.rows[0]?.n;
  });

test('if the app is killed while it stores many rows at once, it has stored all of them or none', async ({
  device,
}) => {
  let page = await device.start();
  for (const timeUntilKill of [500, 900, 2500]) {
    const countBefore = Number(await countRows(page));
    const appModules = await appModulesOf(page);
    // Not awaited, because the kill has to come while the rows are being written. The catch is
    // needed because the evaluation fails when its page disappears.
    void appModules
      .evaluate(async ({ sql }, batchSize) => {
        const statement = { sql: 'INSERT INTO item (text) VALUES (?)', values: ['a wardrobe, dismantled'] };
        await (await sql.open('kill.db')).run(Array(batchSize).fill(statement));
      }, BATCH_SIZE)
      .catch(() => undefined);
    await page.waitForTimeout(timeUntilKill);
    await device.kill();
    page = await device.start();
    // With 0 rows before, just 0 and 60,000 pass, while 37,000 would be a batch stored in part.
    // The number is read anew in each round, because the batch of an earlier round may have been
    // stored.
    expect([countBefore, countBefore + BATCH_SIZE]).toContain(Number(await countRows(page)));
  }
});

test('a second window can’t open the databases while the first one uses them, and damages nothing', async ({
  address,
  context,
}) => {
  const firstPage = await context.newPage();
  await firstPage.goto(address);
  expect(await countRows(firstPage)).toBe(0);
  const secondPage = await context.newPage();
  await secondPage.goto(address);
  const cause = await (await appModulesOf(secondPage)).evaluate(({ sql }) =>
    sql.open('kill.db').then(
      () => 'opened',
      (error) => error.cause,
    ),
  );
  expect(cause).toBe('locked');
  expect(await countRows(firstPage)).toBe(0);
  // Once the first window is gone, the second one must be able to open the database without a
  // reload, although its first attempt failed.
  await firstPage.close();
  expect(await countRows(secondPage)).toBe(0);
});

/** Damages the database as a failing memory chip does. The app must be closed. */
const damageDatabase = (page: Page, name: string) =>
  page.evaluate(async (databaseName) => {
    const root = await navigator.storage.getDirectory();
    const folder = await (await root.getDirectoryHandle('tavu')).getDirectoryHandle('.opaque');
    for await (const entry of folder.values()) {
      const handle = entry as FileSystemFileHandle;
      // The files have random names. Each begins with the name of its database.
      const header = await (await handle.getFile()).slice(0, 64).text();
      if (!header.startsWith(`/${databaseName}`)) continue;
      // Without keepExistingData, the file would start out empty, and its beginning with the name
      // would be lost. The write replaces the bytes 4096 to 12287 and leaves the others as they
      // are.
      const writer = await handle.createWritable({ keepExistingData: true });
      await writer.write({ type: 'write', position: 4096, data: new Uint8Array(8192).fill(77) });
      await writer.close();
    }
  }, name);

test('the login page opens even if the database of the codes is damaged', async ({ page, address }) => {
  await page.goto(address);
  await expectStarted(page);
  // This address has the same origin, so the script can reach the files of the app while the app
  // itself isn't running.
  await page.goto(`${address}/config.json`);
  await damageDatabase(page, 'codes.db');
  await page.goto(address);
  await expectStarted(page);
});

test('on a full device, the app stores nothing more, but still opens with its data', async ({ page, address }) => {
  const insertLargeRows = async (rowCount: number) =>
    (await appModulesOf(page)).evaluate(async ({ sql }, rowCount) => {
      const statement = { sql: 'INSERT INTO item (text) VALUES (?)', values: ['x'.repeat(10_000)] };
      const database = await sql.open('kill.db');
      return database.run(Array(rowCount).fill(statement)).then(
        () => 'saved',
        (error) => error.cause,
      );
    }, rowCount);
  await page.goto(addressWithRealFiles(address));
  // The copy of the app and its databases also need storage, so wait for them before it is limited.
  await waitForServiceWorker(page);
  await expectStarted(page);
  expect(await countRows(page)).toBe(0);
  // The 500 rows hold 5 million characters. That is too much for the 1,000,000 here, but fits
  // easily into the 100,000,000 further down.
  await limitFreeStorage(page, 1_000_000);
  expect(await insertLargeRows(500)).toBe('full');

  await limitFreeStorage(page, -1_000_000);
  await page.reload();
  await expectStarted(page);
  // Still 0, because the batch that failed must not leave some of its rows behind.
  expect(await countRows(page)).toBe(0);
  await limitFreeStorage(page, 100_000_000);
  expect(await insertLargeRows(500)).toBe('saved');
});

test('a phone that is nearly full can store the copy of the app, because the reserved storage is taken only afterwards', async ({
  page,
}) => {
  await page.goto('/');
  await expectStarted(page);
  // The limit is set before the service worker is awaited. In the test above it is the other way
  // round, because there the copy must already be complete.
  await limitFreeStorage(page, 12_000_000);
  await waitForServiceWorker(page);
});
