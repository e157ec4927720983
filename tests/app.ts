import { type BrowserContext, test as base, chromium } from '@playwright/test';
import { preview } from 'vite';
import { findChromium } from '../tools/chromium.mjs';
import type * as Handle from './handle';

interface Worker {
  /** Address of the app with a practice office of its own. */
  address: string;
}

export const test = base.extend<object, Worker>({
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the needed fixtures from this pattern
    async ({}, use) => {
      const server = await preview({
        mode: 'test',
        build: { outDir: 'dist-test' },
        preview: { port: 0, host: '127.0.0.1', strictPort: false },
        logLevel: 'error',
      });
      const { port } = server.httpServer.address() as { port: number };
      await use(`http://localhost:${port}`);
      await server.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ address }, use) => use(address),
});

export { expect } from '@playwright/test';

/** The modules of the running app, for use inside `page.evaluate`. */
export type App = typeof Handle;
export const HANDLE = '/handle.js';

/** A device whose storage outlives the browser, so that it can be killed and started again. */
export function startDevice(folder: string): Promise<BrowserContext> {
  return chromium.launchPersistentContext(folder, {
    executablePath: findChromium(),
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
}
