import { test as base, type JSHandle, type Page } from '@playwright/test';
import { preview } from 'vite';
import type * as Handle from '../handle';
import { Device } from './device';

interface Worker {
  /** Address of the app with a practice office of its own. */
  address: string;
}

interface Test {
  device: Device;
}

export const test = base.extend<Test, Worker>({
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the needed fixtures from this pattern
    async ({}, use) => {
      const server = await preview({
        mode: 'test',
        build: { outDir: process.env.TAVU_BUILD },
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
  device: async ({ address }, use) => {
    const device = new Device(address);
    await use(device);
    await device.discard();
  },
});

export { expect } from '@playwright/test';
export { startDevice } from './device';

/** The modules of the running app: `(await tavuOn(page)).evaluate(({ removal }) => removal.get({}))`. */
export const tavuOn = (page: Page): Promise<JSHandle<typeof Handle>> =>
  page.evaluateHandle((handle) => import(handle) as Promise<typeof Handle>, '/handle.js');
