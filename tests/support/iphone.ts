import type { BrowserContext, Page } from '@playwright/test';
import { PAGE_WITHOUT_APP } from './deviceState';

/*
 * Safari doesn't run on every machine that tests this app. Its ways are played here instead: what it lacks is taken
 * from Chromium, in the page and in its workers, and an app that was put aside finds its files closed.
 */

/** The channel on which page and workers hear that the app is put aside. */
const CHANNEL = 'put-aside';

/** What iOS 16.4 does not know. */
function takeAway(): void {
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([][Symbol.iterator]()));
  const gone: [object | undefined, PropertyKey[]][] = [
    [globalThis, ['BarcodeDetector', 'Iterator', 'requestIdleCallback', 'scheduler']],
    [Promise, ['try', 'withResolvers']],
    [ArrayBuffer.prototype, ['transfer', 'transferToFixedLength']],
    [Object, ['groupBy']],
    [Map, ['groupBy']],
    [URL, ['parse', 'canParse']],
    [Set.prototype, ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom']],
    [Uint8Array, ['fromBase64', 'fromHex']],
    [iterators, ['map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'forEach', 'some', 'every', 'find']],
    [globalThis.AbortSignal, ['any']],
    [globalThis.Navigator?.prototype, ['userAgentData']],
    [globalThis.ReadableStream?.prototype, ['values', Symbol.asyncIterator]],
    [globalThis.FileSystemFileHandle?.prototype, ['createWritable']],
    [globalThis.ScreenOrientation?.prototype, ['lock']],
  ];
  for (const [owner, names] of gone) for (const name of names) if (owner) Reflect.deleteProperty(owner, name);
}

/** A full device is not told from files that were closed. */
function refuseInOneWay(): void {
  type Write = (bytes: Uint8Array, place?: object) => number;
  const files = (globalThis as { FileSystemSyncAccessHandle?: { prototype: { write: Write } } })
    .FileSystemSyncAccessHandle?.prototype;
  if (!files) return;
  const { write } = files;
  files.write = function (bytes, place) {
    try {
      if (write.call(this, bytes, place ?? {}) === bytes.byteLength) return bytes.byteLength;
    } catch {}
    throw new DOMException('Failed to write to file', 'InvalidStateError');
  };
}

/** Keeps all that was opened, so that it can be closed behind the app's back. */
function closeWhenAside(name: string): void {
  const opened: { close(): void }[] = [];
  const openDatabase = indexedDB.open.bind(indexedDB);
  indexedDB.open = (...args) => {
    const request = openDatabase(...args);
    request.addEventListener('success', () => opened.push(request.result));
    return request;
  };
  interface Handles {
    createSyncAccessHandle?(): Promise<{ close(): void }>;
  }
  const files = globalThis.FileSystemFileHandle?.prototype as Handles | undefined;
  const createHandle = files?.createSyncAccessHandle;
  if (files && createHandle) {
    files.createSyncAccessHandle = async function () {
      const handle = await createHandle.call(this);
      opened.push(handle);
      return handle;
    };
  }
  const channel = new BroadcastChannel(name);
  channel.onmessage = ({ data }) => {
    if (data !== 'close') return;
    for (const each of opened.splice(0)) each.close();
    if (createHandle) channel.postMessage('closed');
  };
}

/** An app on the home screen has no downloads. What it shares is kept for the test. */
function openFromHomeScreen(): void {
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

const asText = (work: (channel: string) => void): string => `(${work})('${CHANNEL}');\n`;

/** Makes an iPhone of this browser, for pages that are opened from now on. */
export async function simulateIphone(context: BrowserContext): Promise<void> {
  const everywhere = [takeAway, refuseInOneWay, closeWhenAside].map(asText).join('');
  // Where no app runs yet, the test fills the device in its own way.
  await context.addInitScript(
    `if (location.pathname !== '${PAGE_WITHOUT_APP}') { ${everywhere}${asText(openFromHomeScreen)} }`,
  );
  await context.route(/\/assets\/[^/]*worker[^/]*js$/i, async (route) => {
    // The copy for work without a network is checked against what was built.
    if (route.request().serviceWorker()) return route.continue();
    const response = await route.fetch();
    await route.fulfill({ response, body: everywhere + (await response.text()) });
  });
}

/** The user looks at another app for a while; when he comes back, the system has closed all that was open. */
export const sendToBackground = (page: Page): Promise<void> =>
  page.evaluate(
    (name) =>
      new Promise<void>((resolve) => {
        const channel = new BroadcastChannel(name);
        channel.onmessage = () => resolve();
        channel.postMessage('close');
      }),
    CHANNEL,
  );

/** The files that were handed to the share sheet, by name. */
export const sharedFiles = (page: Page): Promise<[name: string, text: string][]> =>
  page.evaluate(() => {
    const { shared } = globalThis as unknown as { shared: File[] };
    return Promise.all(shared.map(async (file): Promise<[string, string]> => [file.name, await file.text()]));
  });

/** The user closes the next share sheet without choosing anything. */
export const cancelNextShare = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { share } = navigator;
    navigator.share = async () => {
      navigator.share = share;
      throw new DOMException('Share canceled', 'AbortError');
    };
  });
