import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import project from '../../package.json' with { type: 'json' };
import { expect, test, waitForServiceWorker } from '../support/app';

/**
 * While the upload isn't complete, the server replies with the start page instead of the missing scripts, as many web
 * servers do.
 */
async function startPublisher(address: string) {
  let version = 1;
  let isUploading = false;
  const server = createServer(async ({ url = '' }, response) => {
    const isMissing = isUploading && url.startsWith('/assets/');
    const reply = await fetch(address + (isMissing ? '/' : url));
    const file = Buffer.from(await reply.arrayBuffer());
    response.writeHead(reply.status, { 'Content-Type': reply.headers.get('content-type') ?? '' });
    // A version is new if the service worker lists a file with another revision.
    response.end(url === '/sw.js' ? String(file).replace(/url:"assets.+?revision:"/, `$&${version}`) : file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    beginUpload() {
      version++;
      isUploading = true;
    },
    endUpload() {
      isUploading = false;
    },
    close: () => server.close(),
  };
}

/** Returns "redundant" if a file of the new version was wrong. */
const installNewVersion = (page: Page) =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.getRegistration();
    await registration?.update();
    const newVersion = registration?.installing;
    await new Promise((resolve) => newVersion?.addEventListener('statechange', resolve));
    return newVersion?.state;
  });

/** IIS serves these types without any configuration. Other web servers serve them, too. */
const SERVED_FILE_TYPES = /\.(css|gif|html|jpg|js|json|png|svg|ttf|txt|wasm|woff|xml)$/;

test('the app only has files of types that every web server knows, so that a phone can store all of them', async ({
  address,
}) => {
  const texts = ['index.html', 'sw.js'].map(async (name) => (await fetch(`${address}/${name}`)).text());
  const fileReferences = (await Promise.all(texts)).join().matchAll(/\b(?:href=|src=|url:)"([^"]+)"/g);
  const files = [...fileReferences].map(([, file = '']) => file);
  expect(files).toEqual(expect.arrayContaining(['/include/tavu.svg', 'index.html']));
  expect(files.filter((file) => !SERVED_FILE_TYPES.test(file))).toEqual([]);
});

test('the licences of all libraries in the app are in a file on the server, which phones don’t store', async ({
  address,
}) => {
  const readFile = async (name: string) => (await fetch(`${address}/${name}`)).text();
  const notices = await readFile('notices.txt');
  // The last four belong to these packages or to the build. They are only in workers and in `.wasm` files.
  const libraries = [...Object.keys(project.dependencies), 'fontkit', 'workbox-precaching', 'PDFium', 'ZXing-C++'];
  expect(libraries.filter((library) => !notices.includes(library))).toEqual([]);
  expect(await readFile('sw.js')).not.toContain('notices.txt');
});

test('a new version is only used when it is complete and the app starts again, so that nobody loses their entries', async ({
  page,
  address,
}) => {
  const publisher = await startPublisher(address);
  /** A waiting version is used at the next start. */
  const expectWaitingVersion = (isWaiting: boolean) =>
    page.waitForFunction(
      async (isWaiting) => !!(await navigator.serviceWorker.getRegistration())?.waiting === isWaiting,
      isWaiting,
    );
  await page.goto(publisher.address);
  await waitForServiceWorker(page);
  publisher.beginUpload();
  expect(await installNewVersion(page)).toBe('redundant');
  publisher.endUpload();
  await page.reload();
  await page.getByLabel('Username').fill('half-filled');
  await expectWaitingVersion(true);
  await expect(page.getByLabel('Username')).toHaveValue('half-filled');

  await page.reload();
  await expectWaitingVersion(false);
  await expect(page.getByLabel('Username')).toBeVisible();
  publisher.close();
});
