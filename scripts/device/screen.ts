import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';

const awakeReasons = new Set<string>();
let wakeLock: WakeLockSentinel | undefined;
let lastUpdate = Promise.resolve();

async function updateWakeLock(): Promise<void> {
  try {
    if (!awakeReasons.size) await wakeLock?.release();
    else if (!wakeLock || wakeLock.released) wakeLock = await navigator.wakeLock?.request('screen');
  } catch {
    // The browser refuses this if the battery is low or the app is in the background. The screen may then turn off.
  }
}

/** Updates run one after the other, so that a lock isn't requested twice. */
const enqueueUpdate = (): void => {
  lastUpdate = lastUpdate.then(updateWakeLock);
};

// The browser releases the lock whenever the app goes to the background.
globalThis.document?.addEventListener('visibilitychange', enqueueUpdate);

export const screen = {
  /** The size of the page, without the browser's own bars. */
  size: (): { width: number; height: number } => ({ width: innerWidth, height: innerHeight }),

  /** Use this to distinguish tablets from phones, because the app may run in a small window of a tablet. */
  wholeSize: (): { width: number; height: number } => ({ width: window.screen.width, height: window.screen.height }),

  /** A high window on a wide monitor isn't in landscape format. */
  isLandscape: (): boolean => /landscape/i.test(window.screen.orientation?.type ?? '') && innerWidth > innerHeight,

  /** The `reason` names the part of the app. The screen can turn off when no part needs it any more. */
  keepAwake(isNeeded: boolean, reason: string): void {
    if (isNeeded) awakeReasons.add(reason);
    else awakeReasons.delete(reason);
    enqueueUpdate();
  },

  /** Without an orientation, the screen turns with the device again. */
  async lockOrientation(orientation?: 'portrait' | 'landscape'): Promise<void> {
    try {
      if (orientation) await ScreenOrientation.lock({ orientation });
      else await ScreenOrientation.unlock();
    } catch {
      // Browsers only allow this for installed apps, and only on devices that can be turned.
    }
  },

  hideSplash: (): Promise<void> => SplashScreen.hide(),
};
