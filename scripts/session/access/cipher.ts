import sjcl from 'sjcl';
import { storage } from '#device/storage';
import { toBase64 } from '#values/text/base64';

/** The key under which the device stores the random text from which its encryption key is calculated. */
export const INSTALLATION_KEY = 'installationKey';

/**
 * How often the key is hashed, which makes guessing slow. On a slow phone this takes half a second, but only once for
 * each encrypted text, because the package caches the result.
 */
const ITERATIONS = 10_000;

const randomWords = (count: number): number[] => [...crypto.getRandomValues(new Int32Array(count))];

// In a worker, the package has no random numbers of its own and would refuse to encrypt.
sjcl.random.addEntropy(randomWords(32), 1024, 'device');

/**
 * Returns the passphrase with which this device encrypts passwords. The session has it in `current.sync.salt`, for code
 * that can't read the device's storage.
 */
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

/**
 * Encrypts and decrypts passwords. If this isn't possible, the result is an empty text. So a password is never stored
 * or sent without encryption.
 */
export const cipher = {
  /** Encrypts a text. */
  enc: (text: string): string =>
    text &&
    emptyOnError(() => {
      const params = { iter: ITERATIONS, ks: 256, ts: 128, salt: randomWords(4), iv: randomWords(4) };
      return String(sjcl.encrypt(passphrase(), text, params));
    }),

  /** Decrypts a text, by default with the passphrase of this device. */
  dec: (encryptedText: string, key?: string): string =>
    encryptedText && emptyOnError(() => sjcl.decrypt(key || passphrase(), encryptedText)),
};
