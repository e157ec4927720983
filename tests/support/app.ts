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

/** Copying the whole app takes longer than most journeys: it begins when one asks whether the copy is there. */
function copyOnDemand(): void {
  const copies = navigator.serviceWorker;
  if (!copies) return;
  const register = copies.register.bind(copies);
  const asked = new Promise<void>((ask) => {
    for (const name of ['controller', 'ready']) {
      const get = () => [ask(), Reflect.get(ServiceWorkerContainer.prototype, name, copies)][1];
      Object.defineProperty(copies, name, { get });
    }
  });
  copies.register = (...args) => asked.then(() => register(...args));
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
  context: async ({ context }, use) => {
    await context.addInitScript(copyOnDemand);
    await use(context);
  },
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
