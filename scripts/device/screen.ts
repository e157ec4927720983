import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';

/** Who needs the screen at the moment. */
const watching = new Set<string>();
let lock: WakeLockSentinel | undefined;
let last = Promise.resolve();

async function followWatching(): Promise<void> {
  try {
    if (!watching.size) await lock?.release();
    else if (!lock || lock.released) lock = await navigator.wakeLock?.request('screen');
  } catch {
    // Refused when the battery is low or the app is behind another: the screen may then sleep.
  }
}

const holdLock = (): void => {
  last = last.then(followWatching);
};

// The lock ends whenever another app comes to the front.
globalThis.document?.addEventListener('visibilitychange', holdLock);

export const screen = {
  size: (): { width: number; height: number } => ({ width: innerWidth, height: innerHeight }),

  /** With what the browser's own bars take of it: in a window, many a tablet would pass for a phone. */
  wholeSize: (): { width: number; height: number } => ({ width: window.screen.width, height: window.screen.height }),

  /** A tall window on a wide monitor counts as upright. */
  isLandscape: (): boolean => /landscape/i.test(window.screen.orientation?.type ?? '') && innerWidth > innerHeight,

  /** Keeps the screen from sleeping until all who wanted that have called with false. */
  keepAwake(on: boolean, who: string): void {
    if (on) watching.add(who);
    else watching.delete(who);
    holdLock();
  },

  /** Holds the screen in one orientation; without one, it turns freely. */
  async lockOrientation(orientation?: 'portrait' | 'landscape'): Promise<void> {
    try {
      if (orientation) await ScreenOrientation.lock({ orientation });
      else await ScreenOrientation.unlock();
    } catch {
      // A browser holds installed apps at most, and only on devices that can be turned.
    }
  },

  hideSplash: (): Promise<void> => SplashScreen.hide(),
};
