import { Capacitor } from '@capacitor/core';
import { lifecycle } from './lifecycle';
import { sql } from './sql/sql';

/** Keeps copies of the app. The phone app has no need of one: it carries its own files. */
const copies = import.meta.env.DEV || Capacitor.isNativePlatform() ? undefined : globalThis.navigator?.serviceWorker;

/** Milliseconds after which the app starts as it is. */
const PATIENCE = 3000;

/** Answers whether the copy took the place of the one in use. */
function takeOver(copy: ServiceWorker): Promise<boolean> {
  const changed = new Promise<boolean>((resolve) => {
    copies?.addEventListener('controllerchange', () => resolve(true), { once: true });
    setTimeout(resolve, PATIENCE, false);
  });
  copy.postMessage({ type: 'SKIP_WAITING' });
  return changed;
}

/** The copy of the app on the device, with which it opens without a network after the first visit. */
export const offline = {
  /** Comes back when the copy is there, or can't be had. */
  async keep(): Promise<void> {
    const copy = await copies?.register('/sw.js');
    lifecycle.onResume(() => void copy?.update().catch(() => {}));
    // A browser may clear what it calls unimportant when the device runs short; unsent work is not. Some ask the user,
    // who may never answer.
    void navigator.storage?.persist?.().catch(() => {});
    const arriving = copy?.installing;
    if (arriving) await new Promise((resolve) => arriving.addEventListener('statechange', resolve, { once: true }));
  },

  /** Whether a new version has arrived and waits for `renew`. */
  hasNewVersion: async (): Promise<boolean> => !!(await copies?.getRegistration())?.waiting,

  /**
   * Changes to the new version, if one has arrived, and answers whether the page is loaded again for it. To be called
   * only while nothing is half-filled. Another window would lose the pages it has not loaded yet, but who has the
   * database files is alone.
   */
  async switchToNewVersion(): Promise<boolean> {
    const next = (await copies?.getRegistration())?.waiting;
    if (!next) return false;
    await sql.listFiles();
    const isNew = await takeOver(next);
    if (isNew) location.reload();
    return isNew;
  },
};
