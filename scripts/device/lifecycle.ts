import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** So often the back button can be pressed without a touch in between. */
const AHEAD = 10;

/**
 * The browser leaves the page with its last entry, so more entries than needed always stand in front. It passes over
 * those that were made while nobody touched the page: each touch makes up for the ones that were used.
 */
function onBrowserBack(run: () => void): void {
  let place: number = history.state?.place ?? 0;
  const fill = () => {
    while (place < AHEAD) history.pushState({ place: ++place }, '');
  };
  fill();
  addEventListener('click', fill, true);
  addEventListener('popstate', ({ state }) => {
    const now: number = state?.place ?? 0;
    const isBack = now < place;
    place = now;
    if (!place) fill();
    if (isBack) run();
  });
}

/** The app's life on the device: in front, behind, back again, and the back button. */
export const lifecycle = {
  onPause(run: () => void): void {
    void App.addListener('pause', run);
  },

  onResume(run: () => void): void {
    void App.addListener('resume', run);
  },

  /** Hears the back button: the phone's own, or the browser's. */
  onBack(run: () => void): void {
    if (Capacitor.isNativePlatform()) void App.addListener('backButton', run);
    else onBrowserBack(run);
  },

  /** Closes the app where the platform lets an app do that; answers whether it did. */
  async exit(): Promise<boolean> {
    if (Capacitor.getPlatform() !== 'android') return false;
    await App.exitApp();
    return true;
  },
};
