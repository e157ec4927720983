import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { browserOptions } from '../../tools/chromium.mjs';
import { spaceOutTaps } from './taps';

/** The next browser with the same folder still has the data. */
export async function launchPersistentBrowser(folder: string, { offline = false } = {}): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(folder, {
    ...browserOptions(),
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    offline,
  });
  await spaceOutTaps(context);
  return context;
}

/** At this address, the app writes its database files at once, as on a phone. See `batchedWrites.ts`. */
export const addressWithRealFiles = (address: string): string => address.replace('localhost', '127.0.0.1');

export async function limitFreeStorage(page: Page, freeBytes: number): Promise<void> {
  const { origin, usage } = await page.evaluate(async () => ({
    origin: location.origin,
    usage: (await navigator.storage.estimate()).usage ?? 0,
  }));
  const browser = await page.context().newCDPSession(page);
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + freeBytes });
}

/** For this time, the device stores none of the texts beside the databases, such as settings and drafts. */
export const keepStorageBusy = (page: Page, milliseconds: number): Promise<void> =>
  page.evaluate(async (milliseconds) => {
    const opening = indexedDB.open('tavu');
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const texts = opening.result.transaction('texts', 'readwrite').objectStore('texts');
    const endTime = Date.now() + milliseconds;
    // The transaction stays open as long as each request is followed by another one.
    const keepTransactionOpen = () => {
      if (Date.now() < endTime) texts.count().onsuccess = keepTransactionOpen;
    };
    keepTransactionOpen();
  }, milliseconds);

/**
 * Without this, `navigator.onLine` is often still true when the app starts offline, although its requests already fail.
 * `Phone.setOffline` restores the property. Runs in the page.
 */
const reportOffline = (): unknown => Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });

/** A journey can kill the app on this device, and start it again with the same data. */
export class Device {
  #address: string;
  #folder = mkdtempSync(join(tmpdir(), 'tavu-'));
  #browser: BrowserContext | undefined;

  constructor(address: string) {
    this.#address = addressWithRealFiles(address);
  }

  async start(options?: { offline: boolean }): Promise<Page> {
    this.#browser = await launchPersistentBrowser(this.#folder, options);
    const page = await this.#browser.newPage();
    const offlineScript = options?.offline ? await page.addInitScript(reportOffline) : undefined;
    await page.goto(this.#address);
    await offlineScript?.dispose();
    return page;
  }

  /** As when the battery dies: the app can't finish any work. */
  async kill(): Promise<void> {
    const browserSession = await this.#browser?.browser()?.newBrowserCDPSession();
    const { processInfo = [] } = (await browserSession?.send('SystemInfo.getProcessInfo')) ?? {};
    // The first process is the parent of the others, so kill it last.
    for (const { id } of processInfo.toReversed()) process.kill(id, 'SIGKILL');
    await this.stop();
  }

  async stop(): Promise<void> {
    await this.#browser?.close().catch(() => undefined);
  }

  async discard(): Promise<void> {
    await this.stop();
    // Try several times, because a killed browser may still be writing a file.
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 9 });
  }
}
