import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** The type is missing in TypeScript. */
interface UserAgentData {
  getHighEntropyValues(names: string[]): Promise<{ platform?: string; platformVersion?: string; model?: string }>;
}

export const device = {
  /** Whether this runs in the phone app, and not in a browser. */
  isNative: (): boolean => Capacitor.isNativePlatform(),

  platform: (): string => Capacitor.getPlatform(),

  /** The version of the app: in the phone app, the one of the app store. */
  async version(): Promise<string> {
    return Capacitor.isNativePlatform() ? (await App.getInfo()).version : __APP_VERSION__;
  },

  /** Returns the operating system with its version, and the model, if the browser tells them. */
  async describe(): Promise<{ system: string; model: string }> {
    const { userAgent, userAgentData } = navigator as Navigator & { userAgentData?: UserAgentData };
    const details = await userAgentData?.getHighEntropyValues(['platformVersion', 'model']).catch(() => undefined);
    if (details?.platform)
      return { system: `${details.platform} ${details.platformVersion ?? ''}`.trim(), model: details.model ?? '' };
    // Safari has no such details. Its user agent contains, for example, "(iPhone; CPU iPhone OS 17_4 like Mac OS X)".
    const [, model, version = ''] = /(iPhone|iPad).*? OS ([\d_]+)/.exec(userAgent) ?? [];
    if (model) return { system: `iOS ${version.replaceAll('_', '.')}`, model: `Apple ${model}` };
    return { system: /\((.*?)\)/.exec(userAgent)?.[1] ?? '', model: '' };
  },

  /** Such as "de-AT". */
  language: (): string => navigator.language,

  randomId: (): string => crypto.randomUUID(),

  randomBytes: (count: number): Uint8Array => crypto.getRandomValues(new Uint8Array(count)),
};
