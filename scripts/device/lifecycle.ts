import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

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
    if (Capacitor.isNativePlatform()) {
      void App.addListener('backButton', run);
      return;
    }
    // The browser leaves the page with its last entry, so one entry more than needed always stands in front.
    const guard = () => history.pushState({ tavu: true }, '');
    guard();
    addEventListener('popstate', () => {
      guard();
      run();
    });
  },

  /** Closes the app where the platform lets an app do that; answers whether it did. */
  async exit(): Promise<boolean> {
    if (Capacitor.getPlatform() !== 'android') return false;
    await App.exitApp();
    return true;
  },
};
