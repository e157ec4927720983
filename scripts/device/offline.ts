import { Capacitor } from '@capacitor/core';
import { lifecycle } from './lifecycle';
import { sql } from './sql/sql';

/** Service workers store the files of the app, so that it opens without a network. The phone app contains its files. */
const serviceWorkers =
  import.meta.env.DEV || Capacitor.isNativePlatform() ? undefined : globalThis.navigator?.serviceWorker;

/** In milliseconds. If the new version isn't ready by then, the app starts in the old one. */
const MAX_ACTIVATION_TIME = 3000;

function activate(newVersion: ServiceWorker): Promise<boolean> {
  const activation = new Promise<boolean>((resolve) => {
    serviceWorkers?.addEventListener('controllerchange', () => resolve(true), { once: true });
    setTimeout(resolve, MAX_ACTIVATION_TIME, false);
  });
  newVersion.postMessage({ type: 'SKIP_WAITING' });
  return activation;
}

export const offline = {
  /** Resolves when the copy is complete or has failed. */
  async storeAppCopy(): Promise<void> {
    const registration = await serviceWorkers?.register('/sw.js');
    lifecycle.onResume(() => void registration?.update().catch(() => {}));
    // Ask the browser not to delete the data of the app, such as changes that aren't sent yet, if the device has little
    // room. Don't wait for the answer, because some browsers ask the user, who may never reply.
    void navigator.storage?.persist?.().catch(() => {});
    const newCopy = registration?.installing;
    if (newCopy) await new Promise((resolve) => newCopy.addEventListener('statechange', resolve, { once: true }));
  },

  /** Whether a new version of the app is on the device, but not used yet. */
  hasNewVersion: async (): Promise<boolean> => !!(await serviceWorkers?.getRegistration())?.waiting,

  /**
   * Returns true if the page is reloaded with a new version. Only call this while the user hasn't entered anything,
   * because a reload would lose it.
   */
  async switchToNewVersion(): Promise<boolean> {
    const newVersion = (await serviceWorkers?.getRegistration())?.waiting;
    if (!newVersion) return false;
    // This fails if the app is also open in another window, which could no longer load its pages after the switch.
    await sql.listFiles();
    const isActivated = await activate(newVersion);
    if (isActivated) location.reload();
    return isActivated;
  },
};
