import { http } from '#device/http';
import { storage } from '#device/storage';
import { withTimeout } from '#device/timing';
import { varcheck } from '#values/varcheck';

/** What each of them means stands in `config.json`. */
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

/** Takes the known texts out of a config file; a login page of a hotel that comes in its place is none. */
function read(text: string | null): Partial<Config> | undefined {
  const found = varcheck.isJSON(text);
  if (!found || Array.isArray(found)) return undefined;
  const known = Object.entries(found).flatMap(([name, value]) =>
    Object.hasOwn(defaults, name) && typeof value === 'string' ? [[name, value.trim()]] : [],
  );
  return known.length ? Object.fromEntries(known) : undefined;
}

/** What belongs to this installation, not to the app: it stands in `config.json` beside the app. */
export const config = {
  ...defaults,

  /** Never fails: without a network the last good copy holds. One that comes late doesn't hold up the start, and counts from the next. */
  async load(): Promise<void> {
    const coming = http.send({ url: 'config.json', timeout: 30_000 }).then(
      ({ ok, text }) => ok && read(text) && storage.set('config', text),
      () => undefined,
    );
    await withTimeout<unknown>(storage.get('config') ? 500 : 5000, coming, undefined);
    Object.assign(config, defaults, read(storage.get('config')));
    config.serviceUrl = config.serviceUrl.replace(/(\/vantrelle\.aspx)?\/*$/i, '');
  },
};
