import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

interface ClientHints {
  getHighEntropyValues(names: string[]): Promise<{ platform?: string; platformVersion?: string; model?: string }>;
}

/** What the device says of itself, and the chance it has to offer. */
export const device = {
  /** True inside the phone app, false in a browser: both are devices that store, print and know their network. */
  isNative: (): boolean => Capacitor.isNativePlatform(),

  platform: (): string => Capacitor.getPlatform(),

  /** The app's own version, as the phone's store knows it. */
  async version(): Promise<string> {
    return Capacitor.isNativePlatform() ? (await App.getInfo()).version : __APP_VERSION__;
  },

  /** The operating system with its version, and the model, as far as the browser tells them. */
  async describe(): Promise<{ system: string; model: string }> {
    const { userAgent, userAgentData } = navigator as Navigator & { userAgentData?: ClientHints };
    const hints = await userAgentData?.getHighEntropyValues(['platformVersion', 'model']).catch(() => undefined);
    if (hints?.platform)
      return { system: `${hints.platform} ${hints.platformVersion ?? ''}`.trim(), model: hints.model ?? '' };
    const [, model, version = ''] = /(iPhone|iPad).*? OS ([\d_]+)/.exec(userAgent) ?? [];
    if (model) return { system: `iOS ${version.replaceAll('_', '.')}`, model: `Apple ${model}` };
    return { system: /\((.*?)\)/.exec(userAgent)?.[1] ?? '', model: '' };
  },

  /** The language the user reads, such as "de-AT". */
  language: (): string => navigator.language,

  randomId: (): string => crypto.randomUUID(),

  randomBytes: (count: number): Uint8Array => crypto.getRandomValues(new Uint8Array(count)),
};
