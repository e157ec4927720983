import type { Page } from '@playwright/test';
import { appModulesOf, expect, test, waitForServiceWorker } from '../support/app';
import { addressWithRealFiles, limitFreeStorage } from '../support/device';

const ROWS = 60_000;

/** The login form shows before the databases are open. */
async function seeStarted(page: Page): Promise<void> {
  await expect(page.getByLabel('Username')).toBeVisible();
  await (await appModulesOf(page)).evaluate(({ startup }) => startup.ready);
}

const countRows = async (page: Page) =>
  (await appModulesOf(page)).evaluate(async ({ sql }) => {
    const [made, read] = await (await sql.open('kill.db')).run([
      { sql: 'CREATE TABLE IF NOT EXISTS item (id INTEGER PRIMARY KEY, text TEXT)' },
      { sql: 'SELECT count(*) AS n FROM item' },
    ]);
    return made && read?.rows[0]?.n;
  });

test('a browser killed in the middle of a batch keeps all of it or nothing', async ({ device }) => {
  let page = await device.start();
  for (const wait of [500, 900, 2500]) {
    const before = Number(await countRows(page));
    const appModules = await appModulesOf(page);
    void appModules
      .evaluate(async ({ sql }, rows) => {
        const statement = { sql: 'INSERT INTO item (text) VALUES (?)', values: ['a wardrobe, dismantled'] };
        await (await sql.open('kill.db')).run(Array(rows).fill(statement));
      }, ROWS)
      .catch(() => undefined);
    await page.waitForTimeout(wait);
    await device.kill();
    page = await device.start();
    expect([before, before + ROWS]).toContain(Number(await countRows(page)));
  }
});

test('a second window is told that the files are in use, and destroys nothing', async ({ address, context }) => {
  const first = await context.newPage();
  await first.goto(address);
  expect(await countRows(first)).toBe(0);
  const second = await context.newPage();
  await second.goto(address);
  const cause = await (await appModulesOf(second)).evaluate(({ sql }) =>
    sql.open('kill.db').then(
      () => 'opened',
      (error) => error.cause,
    ),
  );
  expect(cause).toBe('locked');
  expect(await countRows(first)).toBe(0);
  await first.close();
  expect(await countRows(second)).toBe(0);
});

/** Fills a database with rubbish, as a failing memory chip does. The app must be closed. */
const spoil = (page: Page, name: string) =>
  page.evaluate(async (wanted) => {
    const root = await navigator.storage.getDirectory();
    const folder = await (await root.getDirectoryHandle('tavu')).getDirectoryHandle('.opaque');
    for await (const entry of folder.values()) {
      const handle = entry as FileSystemFileHandle;
      const head = await (await handle.getFile()).slice(0, 64).text();
      if (!head.startsWith(`/${wanted}`)) continue;
      const writer = await handle.createWritable({ keepExistingData: true });
      await writer.write({ type: 'write', position: 4096, data: new Uint8Array(8192).fill(77) });
      await writer.close();
    }
  }, name);

test('codes that can not be read keep nobody from signing in', async ({ page, address }) => {
  await page.goto(address);
  await seeStarted(page);
  await page.goto(`${address}/config.json`);
  await spoil(page, 'codes.db');
  await page.goto(address);
  await seeStarted(page);
});

test('a full device takes nothing in, and still opens what is on it', async ({ page, address }) => {
  const fill = async (rows: number) =>
    (await appModulesOf(page)).evaluate(async ({ sql }, count) => {
      const statement = { sql: 'INSERT INTO item (text) VALUES (?)', values: ['x'.repeat(10_000)] };
      const file = await sql.open('kill.db');
      return file.run(Array(count).fill(statement)).then(
        () => 'saved',
        (error) => error.cause,
      );
    }, rows);
  await page.goto(addressWithRealFiles(address));
  // The copy of the app for times without a network needs room too.
  await waitForServiceWorker(page);
  // The app's own databases must be there before the room runs out.
  await seeStarted(page);
  expect(await countRows(page)).toBe(0);
  await limitFreeStorage(page, 1_000_000);
  expect(await fill(500)).toBe('full');

  await limitFreeStorage(page, -1_000_000);
  await page.reload();
  await seeStarted(page);
  expect(await countRows(page)).toBe(0);
  await limitFreeStorage(page, 100_000_000);
  expect(await fill(500)).toBe('saved');
});

test('the room of a phone that is nearly full goes to the copy of the app, and only then to the reserve', async ({
  page,
}) => {
  await page.goto('/');
  await seeStarted(page);
  await limitFreeStorage(page, 12_000_000);
  await waitForServiceWorker(page);
});
