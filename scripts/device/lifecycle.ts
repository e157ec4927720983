import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** How often the user can press the back button without touching the page in between. */
const ENTRIES_AHEAD = 10;

/**
 * Calls `onBack` when the user presses the back button of the browser.
 *
 * After the first entry of its history, the browser would leave the app. So the history always has more entries than
 * needed. Browsers skip entries that were added while the user didn't touch the page. So each touch adds the ones that
 * were used.
 */
function watchBrowserBack(onBack: () => void): void {
  let currentEntry: number = history.state?.place ?? 0;
  const addMissingEntries = () => {
    while (currentEntry < ENTRIES_AHEAD) history.pushState({ place: ++currentEntry }, '');
  };
  addMissingEntries();
  addEventListener('click', addMissingEntries, true);
  addEventListener('popstate', ({ state }) => {
    const newEntry: number = state?.place ?? 0;
    const isBack = newEntry < currentEntry;
    currentEntry = newEntry;
    if (!currentEntry) addMissingEntries();
    if (isBack) onBack();
  });
}

/** Reports when the app goes to the background and returns, and when the user presses the back button. */
export const lifecycle = {
  onPause(listener: () => void): void {
    void App.addListener('pause', listener);
  },

  onResume(listener: () => void): void {
    void App.addListener('resume', listener);
  },

  /** Calls the listener for each press of the back button: the phone's own one, or the browser's. */
  onBack(listener: () => void): void {
    if (Capacitor.isNativePlatform()) void App.addListener('backButton', listener);
    else watchBrowserBack(listener);
  },

  /** Closes the app, if the platform allows it. Returns whether it does. */
  async exit(): Promise<boolean> {
    if (Capacitor.getPlatform() !== 'android') return false;
    await App.exitApp();
    return true;
  },
};
