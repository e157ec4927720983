import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import project from '../../package.json' with { type: 'json' };
import { expect, test, waitForServiceWorker } from '../support/app';

/** The same app behind an address where a new version can come out. What is still missing is answered with the start page. */
async function publisher(address: string) {
  let version = 1;
  let isHalf = false;
  const server = createServer(async ({ url = '' }, response) => {
    const reply = await fetch(address + (isHalf && url.startsWith('/assets/') ? '/' : url));
    const file = Buffer.from(await reply.arrayBuffer());
    response.writeHead(reply.status, { 'Content-Type': reply.headers.get('content-type') ?? '' });
    response.end(url === '/sw.js' ? String(file).replace(/url:"assets.+?revision:"/, `$&${version}`) : file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    beginUpload() {
      version++;
      isHalf = true;
    },
    endUpload() {
      isHalf = false;
    },
    close: () => server.close(),
  };
}

/** Looks for a new version, and answers what became of it. */
const lookForNew = (page: Page) =>
  page.evaluate(async () => {
    const copy = await navigator.serviceWorker.getRegistration();
    await copy?.update();
    const found = copy?.installing;
    await new Promise((done) => found?.addEventListener('statechange', done));
    return found?.state;
  });

/** IIS hands out only what it knows. These it does, and no other web server asks for more. */
const known = /\.(css|gif|html|jpg|js|json|png|svg|ttf|txt|wasm|woff|xml)$/;

test('any web server hands out all that a phone needs to keep the app', async ({ address }) => {
  const texts = ['index.html', 'sw.js'].map(async (name) => (await fetch(`${address}/${name}`)).text());
  const named = (await Promise.all(texts)).join().matchAll(/\b(?:href=|src=|url:)"([^"]+)"/g);
  const files = [...named].map(([, file = '']) => file);
  expect(files).toEqual(expect.arrayContaining(['/include/tavu.svg', 'index.html']));
  expect(files.filter((file) => !known.test(file))).toEqual([]);
});

test('the notices of all that the app is made of stand beside it, and no phone keeps them', async ({ address }) => {
  const read = async (name: string) => (await fetch(`${address}/${name}`)).text();
  const notices = await read('notices.txt');
  // The last ones are only in a worker, in the service worker and in `.wasm` files.
  const parts = [...Object.keys(project.dependencies), 'fontkit', 'workbox-precaching', 'PDFium', 'ZXing-C++'];
  expect(parts.filter((part) => !notices.includes(part))).toEqual([]);
  expect(await read('sw.js')).not.toContain('notices.txt');
});

test('a new version comes whole or not at all, takes nothing from who is at work, and is there with the next start', async ({
  page,
  address,
}) => {
  const site = await publisher(address);
  const seeWaiting = (isWaiting: boolean) =>
    page.waitForFunction(
      async (wanted) => !!(await navigator.serviceWorker.getRegistration())?.waiting === wanted,
      isWaiting,
    );
  await page.goto(site.address);
  await waitForServiceWorker(page);
  site.beginUpload();
  expect(await lookForNew(page)).toBe('redundant');
  site.endUpload();
  await page.reload();
  await page.getByLabel('Username').fill('half-filled');
  await seeWaiting(true);
  await expect(page.getByLabel('Username')).toHaveValue('half-filled');

  await page.reload();
  await seeWaiting(false);
  await expect(page.getByLabel('Username')).toBeVisible();
  site.close();
});
