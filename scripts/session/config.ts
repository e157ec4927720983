import { http } from '#device/http';
import { storage } from '#device/storage';
import { withTimeout } from '#device/timing';
import { varcheck } from '#values/varcheck';

/** The file `config.json` explains these settings. */
const defaults = {
  serviceUrl: '',
  companyCode: '',
  mapsKey: '',
  telemetryConnection: '',
  remoteSupportIos: '',
  remoteSupportAndroid: '',
  fineArtPrefix: '',
  warehousePrefix: '',
};

export type Config = typeof defaults;

/**
 * Returns the settings in a config file, or undefined if there are none. In a hotel, for example, the network may send
 * its login page in place of the file.
 */
function parseConfig(text: string | null): Partial<Config> | undefined {
  const parsed = varcheck.isJSON(text);
  if (!parsed || Array.isArray(parsed)) return undefined;
  const settings = Object.entries(parsed).flatMap(([name, value]) =>
    Object.hasOwn(defaults, name) && typeof value === 'string' ? [[name, value.trim()]] : [],
  );
  return settings.length ? Object.fromEntries(settings) : undefined;
}

/** The settings of this installation. They are in the file `config.json` on the web server, beside the app. */
export const config = {
  ...defaults,

  /**
   * Loads the settings. If the file doesn't arrive soon, the app starts with the last ones, and uses the file from the
   * next start on.
   */
  async load(): Promise<void> {
    const loading = http.send({ url: 'config.json', timeout: 30_000 }).then(
      ({ ok, text }) => ok && parseConfig(text) && storage.set('config', text),
      () => undefined,
    );
    await withTimeout<unknown>(storage.get('config') ? 500 : 5000, loading, undefined);
    Object.assign(config, defaults, parseConfig(storage.get('config')));
    config.serviceUrl = config.serviceUrl.replace(/(\/vantrelle\.aspx)?\/*$/i, '');
  },
};
