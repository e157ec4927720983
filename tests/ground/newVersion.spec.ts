/*
 * Puts a small server in front of the app that can announce a new version, and follows the service
 * worker through the update. The new version first has to wait while a form is half filled, and a
 * further reload has to bring it into use.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test } from '../support/app';

/** The same app behind an address where a new version can come out. */
async function publisher(address: string) {
  let version = 1;
  const server = createServer(async (request, response) => {
    const reply = await fetch(address + request.url);
    const file = Buffer.from(await reply.arrayBuffer());
    response.writeHead(reply.status, { 'Content-Type': reply.headers.get('content-type') ?? '' });
    // A browser takes a service worker as new when its bytes differ. The changed last line, from
    // "version 1" to "version 2", is enough for that.
    response.end(request.url === '/sw.js' ? `${file}\n// version ${version}` : file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    publish: () => void version++,
    close: () => server.close(),
  };
}

test('a new version takes nothing from who is at work, and is there with the next start', async ({ page, address }) => {
  const site = await publisher(address);
  const seeWaiting = (isWaiting: boolean) =>
    page.waitForFunction(
      async (wanted) => !!(await navigator.serviceWorker.getRegistration())?.waiting === wanted,
      isWaiting,
    );
  await page.goto(site.address);
  // A new worker waits only while an older one is active, so the first must be in control before
  // publishing.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  site.publish();
  await page.reload();
  await page.getByLabel('Username').fill('half-filled');
  await seeWaiting(true);
  await expect(page.getByLabel('Username')).toHaveValue('half-filled');

  await page.reload();
  await seeWaiting(false);
  await expect(page.getByLabel('Username')).toBeVisible();
  site.close();
});
