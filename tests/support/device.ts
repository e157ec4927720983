import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { browserOptions } from '../../tools/chromium.mjs';
import { spaceOutTaps } from './taps';

/** Starts a browser that keeps its data in this folder, so that the next browser with the same folder still has it. */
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

/**
 * Returns the address at which the app writes its database files at once, as on a phone. At the usual address, writes
 * are collected, which makes journeys faster. See `batchedWrites.ts`.
 */
export const addressWithRealFiles = (address: string): string => address.replace('localhost', '127.0.0.1');

/** Simulates a device that is nearly full: from now on, the app can store only so many more bytes. */
export async function limitFreeStorage(page: Page, freeBytes: number): Promise<void> {
  const { origin, usage } = await page.evaluate(async () => ({
    origin: location.origin,
    usage: (await navigator.storage.estimate()).usage ?? 0,
  }));
  const browser = await page.context().newCDPSession(page);
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + freeBytes });
}

/**
 * Simulates a slow device: for this time, it finishes none of the texts that the app stores beside its databases, such
 * as settings and drafts. A transaction that doesn't end blocks them.
 */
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
 * Tells a new page that the browser is offline. Otherwise `navigator.onLine` is often still true when the app starts,
 * although its requests already fail. `Phone.setOffline` ends this. Runs in the page.
 */
const reportOffline = (): unknown => Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });

/** A device that keeps its data when the browser ends. A journey can kill the app and start it again. */
export class Device {
  #address: string;
  #folder = mkdtempSync(join(tmpdir(), 'tavu-'));
  #browser: BrowserContext | undefined;

  constructor(address: string) {
    this.#address = addressWithRealFiles(address);
  }

  /** Starts the browser and opens the app. */
  async start(options?: { offline: boolean }): Promise<Page> {
    this.#browser = await launchPersistentBrowser(this.#folder, options);
    const page = await this.#browser.newPage();
    const offlineScript = options?.offline ? await page.addInitScript(reportOffline) : undefined;
    await page.goto(this.#address);
    await offlineScript?.dispose();
    return page;
  }

  /** Ends the browser at once, as when the battery dies. The app can't finish any work. */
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

  /** Stops the browser and deletes its data. */
  async discard(): Promise<void> {
    await this.stop();
    // Try several times, because a killed browser may still be writing a file.
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 9 });
  }
}
