import { http } from '#device/http';
import { storage } from '#device/storage';
import { varcheck } from '#values/varcheck';

/** What each of them means stands in `config.json`. */
const defaults = {
  serviceUrl: '',
  companyCode: '',
  mapsKey: '',
  telemetryUrl: '',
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

  /** Never fails: without a network the last good copy holds, and a slow one doesn't hold up the start for long. */
  async load(): Promise<void> {
    const timeout = storage.get('config') ? 500 : 5000;
    const reply = await http.send({ url: 'config.json', timeout }).catch(() => undefined);
    const fresh = reply?.ok && read(reply.text) ? reply.text : undefined;
    if (fresh) storage.set('config', fresh);
    Object.assign(config, defaults, read(fresh ?? storage.get('config')));
    config.serviceUrl = config.serviceUrl.replace(/\/+$/, '');
  },
};
