import type { BrowserContext, Page } from '@playwright/test';
import { PAGE_WITHOUT_APP } from './deviceState';

/*
 * Simulates an iPhone in Chromium, because Safari doesn't run on every machine that tests this app. Functions that iOS
 * 16.4 doesn't have are removed from the page and its workers. When the user looks at another app, the open files and
 * databases are closed, as the system does.
 */

/** On this `BroadcastChannel`, the page and its workers hear that the app goes to the background. */
const BACKGROUND_CHANNEL = 'put-aside';

function removeNewFeatures(): void {
  const iteratorPrototype = Object.getPrototypeOf(Object.getPrototypeOf([][Symbol.iterator]()));
  const missingFeatures: [object | undefined, PropertyKey[]][] = [
    [globalThis, ['BarcodeDetector', 'Iterator', 'requestIdleCallback', 'scheduler']],
    [Promise, ['try', 'withResolvers']],
    [ArrayBuffer.prototype, ['transfer', 'transferToFixedLength']],
    [Object, ['groupBy']],
    [Map, ['groupBy']],
    [URL, ['parse', 'canParse']],
    [Set.prototype, ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom']],
    [Uint8Array, ['fromBase64', 'fromHex']],
    [
      iteratorPrototype,
      ['map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'forEach', 'some', 'every', 'find'],
    ],
    [globalThis.AbortSignal, ['any']],
    [globalThis.Navigator?.prototype, ['userAgentData']],
    [globalThis.ReadableStream?.prototype, ['values', Symbol.asyncIterator]],
    [globalThis.FileSystemFileHandle?.prototype, ['createWritable']],
    [globalThis.ScreenOrientation?.prototype, ['lock']],
  ];
  for (const [owner, names] of missingFeatures)
    for (const name of names) if (owner) Reflect.deleteProperty(owner, name);
}

/** On an iPhone, the app can't tell by the error whether the device is full or the system has closed the file. */
function unifyWriteErrors(): void {
  type Write = (bytes: Uint8Array, options?: object) => number;
  const files = (globalThis as { FileSystemSyncAccessHandle?: { prototype: { write: Write } } })
    .FileSystemSyncAccessHandle?.prototype;
  if (!files) return;
  const { write } = files;
  files.write = function (bytes, options) {
    try {
      if (write.call(this, bytes, options ?? {}) === bytes.byteLength) return bytes.byteLength;
    } catch {}
    throw new DOMException('Failed to write to file', 'InvalidStateError');
  };
}

/** Closes all open databases and files when the test sends "close". The worker with the files replies "closed". */
function closeFilesInBackground(channelName: string): void {
  const openResources: { close(): void }[] = [];
  const openDatabase = indexedDB.open.bind(indexedDB);
  indexedDB.open = (...args) => {
    const request = openDatabase(...args);
    request.addEventListener('success', () => openResources.push(request.result));
    return request;
  };
  interface FileHandles {
    createSyncAccessHandle?(): Promise<{ close(): void }>;
  }
  const fileHandles = globalThis.FileSystemFileHandle?.prototype as FileHandles | undefined;
  const createAccessHandle = fileHandles?.createSyncAccessHandle;
  if (fileHandles && createAccessHandle) {
    fileHandles.createSyncAccessHandle = async function () {
      const accessHandle = await createAccessHandle.call(this);
      openResources.push(accessHandle);
      return accessHandle;
    };
  }
  const channel = new BroadcastChannel(channelName);
  channel.onmessage = ({ data }) => {
    if (data !== 'close') return;
    for (const resource of openResources.splice(0)) resource.close();
    if (createAccessHandle) channel.postMessage('closed');
  };
}

/**
 * An app that was opened from the home screen has no downloads, only the share sheet. The files that it shares are kept
 * for `sharedFiles`.
 */
function simulateHomeScreenApp(): void {
  const shared: File[] = [];
  const click = HTMLAnchorElement.prototype.click;
  HTMLAnchorElement.prototype.click = function () {
    if (!this.download) click.call(this);
  };
  Object.assign(globalThis, { shared });
  Object.defineProperties(navigator, {
    standalone: { value: true },
    canShare: { value: () => true },
    share: { value: async ({ files = [] }: ShareData) => void shared.push(...files), writable: true },
  });
}

const toScript = (work: (channelName: string) => void): string => `(${work})('${BACKGROUND_CHANNEL}');\n`;

/** Only pages that are opened from now on are affected. */
export async function simulateIphone(context: BrowserContext): Promise<void> {
  const sharedScript = [removeNewFeatures, unifyWriteErrors, closeFilesInBackground].map(toScript).join('');
  // On the page without the app, the test prepares the device. For that, it needs the functions that an iPhone lacks.
  await context.addInitScript(
    `if (location.pathname !== '${PAGE_WITHOUT_APP}') { ${sharedScript}${toScript(simulateHomeScreenApp)} }`,
  );
  await context.route(/\/assets\/[^/]*worker[^/]*js$/i, async (route) => {
    // The service worker refuses files that differ from the built ones, so give it the original script.
    if (route.request().serviceWorker()) return route.continue();
    const response = await route.fetch();
    await route.fulfill({ response, body: sharedScript + (await response.text()) });
  });
}

export const sendToBackground = (page: Page): Promise<void> =>
  page.evaluate(
    (channelName) =>
      new Promise<void>((resolve) => {
        const channel = new BroadcastChannel(channelName);
        channel.onmessage = () => resolve();
        channel.postMessage('close');
      }),
    BACKGROUND_CHANNEL,
  );

export const sharedFiles = (page: Page): Promise<[name: string, text: string][]> =>
  page.evaluate(() => {
    const { shared } = globalThis as unknown as { shared: File[] };
    return Promise.all(shared.map(async (file): Promise<[string, string]> => [file.name, await file.text()]));
  });

export const cancelNextShare = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { share } = navigator;
    navigator.share = async () => {
      navigator.share = share;
      throw new DOMException('Share canceled', 'AbortError');
    };
  });
