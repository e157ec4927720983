import sjcl from 'sjcl';
import { storage } from '#device/storage';
import { toBase64 } from '#values/text/base64';

export const INSTALLATION_KEY = 'installationKey';

/** Half a second on a slow phone, once for each envelope: the package keeps the derived key in memory. */
const ROUNDS = 10_000;

const randomWords = (count: number): number[] => [...crypto.getRandomValues(new Int32Array(count))];

// In a worker the package finds no source of chance by itself, and would refuse to work.
sjcl.random.addEntropy(randomWords(32), 1024, 'device');

/** What the cipher works with on this device: `current.sync.salt`, for whoever has no access to the device's storage. */
export function passphrase(): string {
  const key = storage.get(INSTALLATION_KEY);
  if (!key) throw new Error('no installation key');
  return toBase64(key);
}

const orNothing = (work: () => string): string => {
  try {
    return work();
  } catch {
    return '';
  }
};

/** The credential cipher. It never throws: what can't be enciphered or read is "", and so is never sent in the clear. */
export const cipher = {
  enc: (text: string): string =>
    text &&
    orNothing(() => {
      const params = { iter: ROUNDS, ks: 256, ts: 128, salt: randomWords(4), iv: randomWords(4) };
      return String(sjcl.encrypt(passphrase(), text, params));
    }),

  dec: (envelope: string, key?: string): string =>
    envelope && orNothing(() => sjcl.decrypt(key || passphrase(), envelope)),
};
