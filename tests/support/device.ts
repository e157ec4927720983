import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { browserOptions } from '../../tools/chromium.mjs';
import { spaceOutTaps } from './taps';

/** Starts a browser that keeps in this folder what it stores. */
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

/** Here the app's files are written as on a phone: the other journeys' are quicker. */
export const addressWithRealFiles = (address: string): string => address.replace('localhost', '127.0.0.1');

/** How much the app may still store, beside what is there now. */
export async function limitFreeStorage(page: Page, size: number): Promise<void> {
  const { origin, usage } = await page.evaluate(async () => ({
    origin: location.origin,
    usage: (await navigator.storage.estimate()).usage ?? 0,
  }));
  const browser = await page.context().newCDPSession(page);
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + size });
}

/** A slow device: whatever the app stores in its own texts from now on waits for something else that is being stored. */
export const keepStorageBusy = (page: Page, milliseconds: number): Promise<void> =>
  page.evaluate(async (milliseconds) => {
    const opening = indexedDB.open('tavu');
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const texts = opening.result.transaction('texts', 'readwrite').objectStore('texts');
    const end = Date.now() + milliseconds;
    // It is not over while it is asked for more.
    const goOn = () => {
      if (Date.now() < end) texts.count().onsuccess = goOn;
    };
    goOn();
  }, milliseconds);

/** A device whose storage outlives the browser, so that it can be killed and started again. */
export class Device {
  #address: string;
  #folder = mkdtempSync(join(tmpdir(), 'tavu-'));
  #browser: BrowserContext | undefined;

  constructor(address: string) {
    this.#address = addressWithRealFiles(address);
  }

  /** Starts the device and opens the app on it. */
  async start(how?: { offline: boolean }): Promise<Page> {
    this.#browser = await launchPersistentBrowser(this.#folder, how);
    const page = await this.#browser.newPage();
    await page.goto(this.#address);
    return page;
  }

  /** The battery dies: nothing gets the chance to finish its work. */
  async kill(): Promise<void> {
    const control = await this.#browser?.browser()?.newBrowserCDPSession();
    const { processInfo = [] } = (await control?.send('SystemInfo.getProcessInfo')) ?? {};
    // The first one is the parent of all others.
    for (const { id } of processInfo.toReversed()) process.kill(id, 'SIGKILL');
    await this.stop();
  }

  async stop(): Promise<void> {
    await this.#browser?.close().catch(() => undefined);
  }

  async discard(): Promise<void> {
    await this.stop();
    // What was killed may still be at its last write.
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 9 });
  }
}
