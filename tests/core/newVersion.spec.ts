import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { brotliDecompressSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import project from '../../package.json' with { type: 'json' };
import { PAGE_WITHOUT_APP } from '../support/deviceState';
import { expect, test, waitForServiceWorker } from '../support/phone';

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

/**
 * The file in which version 1.0 has stored the database "KB.db". Karim has deleted the sofa of the job R10234 without a
 * network. All tables except the change log were removed, to make the file small.
 */
const compressedDatabase = `
  G/9vAB4HuZnpjl5IIU2zn+B5/n6ee9/vWJQnQSSNP9GShzKTCWxoXc3eZTCZC6cjncKn8BmXYf3/38/zeQE8gZFOfIA3Fln2cZRNFeDzaVA0qDyUAe
  BUdMOlC/gHzYb81q43PtegB7I/tfK+mfyRqOT/RBCzAwD+xOX0CMSGGwgeYGCGKp6ZBoDpm3w9HWCho3DJ4OqgGIBOPmDyK0V2BYBfdVSnnduhq6rC
  8PY5kd1tjYo2Igf3c3fwi61vB7BZXo0vFuesPznktrUMejZfT/6KoP4oZw4k9WssoGA08E83mx6SMBYPVr/yAZjBhPwdde17PH1SA+OfdOw1m4PAdJ
  B5U+k+lGMSCKMmWIdJSSWng9G80TwxO5GmQ25QOOgQkzqBUU+hLaDUygMg4y/oCbYKgOSLp0cj5Lngps97i8/DJV2ejBCBu47x7WR0oGN1iM6h2/Wn
  ox4M9lmkmKoJd9+xryi2V30DsZxEUWIzHRDHYVqUQ2AUw3GF/XXVv6JNWMfTdLH6fRqi2EOp2XZOzolbUMrn16OuoxiI28+6B/inq/XcN58OebGt8B
  7WIrNlqCyGirbKjawxXQTHKgoj7l4YpczYNXEaVodSkB5CGATFKQRGMb7pclpthGERnMWNbkqmzbcHZfH+sYdLu2jC3zqsDznxAaJvpLqkhI0MvIGY
  +oobwkZumkn70DdZCcqpb9FbcADBVtE3H0tCJBwyP2AbDIsZuNMFwwf8yLPJAyDTPz1RegGQyJ6YWpgQAA==`;

/** The names are those of version 1.0. If you change one in the app, the app has to move the data of older versions. */
async function restoreDeviceOfVersion1(page: Page): Promise<void> {
  await page.goto(PAGE_WITHOUT_APP);
  const databaseFile = brotliDecompressSync(Buffer.from(compressedDatabase, 'base64'));
  await page.evaluate(
    async (bytes) => {
      const opening = indexedDB.open('tavu', 1);
      opening.onupgradeneeded = () => {
        opening.result.createObjectStore('seal');
        const texts = opening.result.createObjectStore('texts');
        texts.put('KB', 'loginUsername');
        texts.put('true', 'loginRemember');
      };
      await new Promise((resolve) => {
        opening.onsuccess = resolve;
      });
      opening.result.close();
      let folder = await navigator.storage.getDirectory();
      for (const name of ['tavu', '.opaque']) folder = await folder.getDirectoryHandle(name, { create: true });
      const file = await (await folder.getFileHandle('zmurccctrvk', { create: true })).createWritable();
      await file.write(new Uint8Array(bytes));
      await file.close();
    },
    [...databaseFile],
  );
}

test('after an update from version 1.0, unsent work is still on the phone, and reaches the office', async ({
  page,
  phone,
  office,
}) => {
  const isSofaInOffice = async () => (await office.readRows('Reminvent')).some(({ riid }) => riid === '50001');
  expect(await isSofaInOffice()).toBe(true);
  await restoreDeviceOfVersion1(page);
  await page.goto('/');
  await expect(page.getByLabel('Username')).toHaveValue('KB');
  await expect(page.getByText('Not sent to the office yet: KB: 1')).toBeVisible();
  await phone.signIn('KB');
  await expect.poll(isSofaInOffice).toBe(false);
});
