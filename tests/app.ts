import { test as base } from '@playwright/test';
import { preview } from 'vite';
import { Device } from './device';
import type * as Handle from './handle';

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
  device: async ({ address }, use) => {
    const device = new Device(address);
    await use(device);
    await device.discard();
  },
});

export { expect } from '@playwright/test';
export { startDevice } from './device';

/** The modules of the running app, for use inside `page.evaluate`. */
export type App = typeof Handle;
export const HANDLE = '/handle.js';
