import { Device } from '../support/device';
import { test as phoneTest } from '../support/phone';

/**
 * The app runs with files on the disk, as on a real device. The browser of the journeys keeps its files in another
 * process, which is many times slower.
 */
export const test = phoneTest.extend<{ secondDevice: Device }>({
  page: async ({ device }, use) => use(await device.start()),
  secondDevice: async ({ address }, use) => {
    const device = new Device(address);
    await use(device);
    await device.discard();
  },
});
