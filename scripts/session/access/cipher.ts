import sjcl from 'sjcl';
import { storage } from '#device/storage';
import { toBase64 } from '#values/text/base64';

/** The encryption key of the device is calculated from the random text that is stored under this name. */
export const INSTALLATION_KEY = 'installationKey';

/**
 * How often the key is hashed, which makes guessing slow. On a slow phone this takes half a second, but only once for
 * each encrypted text, because the package caches the result.
 */
const ITERATIONS = 10_000;

const randomWords = (count: number): number[] => [...crypto.getRandomValues(new Int32Array(count))];

// In a worker, the package has no random numbers of its own and would refuse to encrypt.
sjcl.random.addEntropy(randomWords(32), 1024, 'device');

/** The session also has the passphrase, in `current.sync.salt`, for code that can't read the device's storage. */
export function passphrase(): string {
  const key = storage.get(INSTALLATION_KEY);
  if (!key) throw new Error('no installation key');
  return toBase64(key);
}

const emptyOnError = (work: () => string): string => {
  try {
    return work();
  } catch {
    return '';
  }
};

/** An error leads to an empty text, so that a password is never stored or sent without encryption. */
export const cipher = {
  enc: (text: string): string =>
    text &&
    emptyOnError(() => {
      const params = { iter: ITERATIONS, ks: 256, ts: 128, salt: randomWords(4), iv: randomWords(4) };
      return String(sjcl.encrypt(passphrase(), text, params));
    }),

  dec: (encryptedText: string, key?: string): string =>
    encryptedText && emptyOnError(() => sjcl.decrypt(key || passphrase(), encryptedText)),
};
