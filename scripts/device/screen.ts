import { Capacitor } from '@capacitor/core';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';

let lock: WakeLockSentinel | undefined;
let awake = false;

async function requestWakeLock(): Promise<void> {
  try {
    lock = await navigator.wakeLock?.request('screen');
    if (!awake) await lock?.release();
  } catch {
    // Refused when the battery is low or the app is behind another: the screen may then sleep.
  }
}

export const screen = {
  size: (): { width: number; height: number } => ({ width: innerWidth, height: innerHeight }),

  /** Keeps the screen from sleeping until it is called with false. */
  keepAwake(on: boolean): void {
    if (on === awake) return;
    awake = on;
    if (on) void requestWakeLock();
    else void lock?.release();
  },

  /** Holds the screen in one orientation; without one, it turns freely. A desktop browser can't and stays as it is. */
  async lockOrientation(orientation?: 'portrait' | 'landscape'): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    if (orientation) await ScreenOrientation.lock({ orientation });
    else await ScreenOrientation.unlock();
  },

  hideSplash: (): Promise<void> => SplashScreen.hide(),
};
