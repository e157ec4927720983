import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** How often the user can press the back button without touching the page in between. */
const ENTRIES_AHEAD = 10;

/**
 * Normally, the browser leaves the app when the user goes back from the first entry of the browser's history. So this
 * function always keeps some additional entries in the history, with their positions (`place`). Each tap adds the
 * entries that were used, because browsers ignore entries that are added without a tap.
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

export const lifecycle = {
  onPause(listener: () => void): void {
    void App.addListener('pause', listener);
  },

  onResume(listener: () => void): void {
    void App.addListener('resume', listener);
  },

  onBack(listener: () => void): void {
    if (Capacitor.isNativePlatform()) void App.addListener('backButton', listener);
    else watchBrowserBack(listener);
  },

  /** Returns false if the platform doesn't allow this. */
  async exit(): Promise<boolean> {
    if (Capacitor.getPlatform() !== 'android') return false;
    await App.exitApp();
    return true;
  },
};
