import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** What the device says of itself, and the chance it has to offer. */
export const device = {
  /** True inside the phone app, false in a browser: both are devices that store, print and know their network. */
  isNative: (): boolean => Capacitor.isNativePlatform(),

  platform: (): string => Capacitor.getPlatform(),

  /** The app's own version, as the phone's store knows it. */
  async version(): Promise<string> {
    return Capacitor.isNativePlatform() ? (await App.getInfo()).version : __APP_VERSION__;
  },

  /** The language the user reads, such as "de-AT". */
  language: (): string => navigator.language,

  randomId: (): string => crypto.randomUUID(),

  randomBytes: (count: number): Uint8Array => crypto.getRandomValues(new Uint8Array(count)),
};
