import { Device } from '../support/device';
import { test as phoneTest } from '../support/phone';

/** With the files of a real device: those of a private window are kept elsewhere, and are many times as slow. */
export const test = phoneTest.extend<{ secondDevice: Device }>({
  page: async ({ device }, use) => use(await device.start()),
  secondDevice: async ({ address }, use) => {
    const device = new Device(address);
    await use(device);
    await device.discard();
  },
});
