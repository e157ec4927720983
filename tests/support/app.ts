import { test as base, type Page } from '@playwright/test';
import { Device } from './device';
import { simulateIphone } from './iphone';
import { serve } from './serve';
import { spaceOutTaps } from './taps';

interface Worker {
  /** Address of the app with a practice office of its own. */
  address: string;
}

interface Test {
  /** `test.use({ isIphone: true })` has the journeys of a file begin on one. */
  isIphone: boolean;
  device: Device;
}

/** Copying the whole app takes longer than most journeys: it begins when one asks whether the copy is there. */
export function delayServiceWorker(): void {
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

/** Comes back when the app is there without a network. */
export const waitForServiceWorker = (page: Page): Promise<unknown> =>
  page.waitForFunction(() => navigator.serviceWorker.controller);

export const test = base.extend<Test, Worker>({
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the needed fixtures from this pattern
    async ({}, use) => {
      const { address, close } = await serve();
      await use(address);
      await close();
    },
    { scope: 'worker' },
  ],
  isIphone: [false, { option: true }],
  context: async ({ context, isIphone }, use) => {
    await context.addInitScript(delayServiceWorker);
    await spaceOutTaps(context);
    if (isIphone) await simulateIphone(context);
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
export { appModulesOf } from './appModules';
export { launchPersistentBrowser } from './device';
