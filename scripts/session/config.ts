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

/** Returns undefined for another text, such as the login page of a hotel's Wi-Fi. */
function parseConfig(text: string | null): Partial<Config> | undefined {
  // `isJSON` returns the parsed object, or false.
  const parsed = varcheck.isJSON(text);
  if (!parsed || Array.isArray(parsed)) return undefined;
  const knownSettings = Object.entries(parsed).flatMap(([name, value]) => {
    const isKnown = Object.hasOwn(defaults, name) && typeof value === 'string';
    return isKnown ? [[name, value.trim()]] : [];
  });
  return knownSettings.length ? Object.fromEntries(knownSettings) : undefined;
}

/** The settings of this installation, from the file `config.json` on the web server, beside the app. */
export const config = {
  ...defaults,

  /** If the download takes too long, the app starts with the last settings, and uses the new ones next time. */
  async load(): Promise<void> {
    const loading = http.send({ url: 'config.json', timeout: 30_000 }).then(
      ({ ok, text }) => ok && parseConfig(text) && storage.set('config', text),
      () => undefined,
    );
    const maxDelay = storage.get('config') ? 500 : 5000;
    await withTimeout<unknown>(maxDelay, loading, undefined);
    Object.assign(config, defaults, parseConfig(storage.get('config')));
    // The address may end with a slash or with the name of the server's page. Requests add the name themselves.
    config.serviceUrl = config.serviceUrl.replace(/(\/vantrelle\.aspx)?\/*$/i, '');
  },
};
