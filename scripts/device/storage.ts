import { shareRunningCall } from '#values/queue';
import { withTimeout } from './timing';

/*
 * Stores short texts, such as the name of the signed-in user. They are read from memory, and each change is also
 * written to IndexedDB. The local storage of the browser isn't used, because it is written to the disk only seconds
 * later. So if the phone ended the app right after a login, the app would have forgotten the user.
 */

const textsByKey = new Map<string, string>();

/** The stores in IndexedDB. `SEAL` has the key with which secrets are encrypted. */
const TEXTS = 'texts';
const SEAL = 'seal';

interface EncryptedText {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

interface Store {
  database: IDBDatabase;
  encryptionKey: CryptoKey;
}

let store: Store | undefined;

const resultOf = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Waits for the end of the transaction, because a request reports success before its change is on the disk. */
function writeToDisk(
  database: IDBDatabase,
  storeName: string,
  change: (objectStore: IDBObjectStore) => IDBRequest,
): Promise<unknown> {
  const transaction = database.transaction(storeName, 'readwrite', { durability: 'strict' });
  change(transaction.objectStore(storeName));
  return new Promise((resolve, reject) => {
    transaction.oncomplete = resolve;
    transaction.onabort = () => reject(transaction.error);
  });
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('tavu');
  request.onupgradeneeded = () => {
    request.result.createObjectStore(TEXTS);
    request.result.createObjectStore(SEAL);
  };
  return resultOf(request);
}

/** The browser can use this key, but nobody can read or copy it. */
async function loadEncryptionKey(database: IDBDatabase): Promise<CryptoKey> {
  const storedKey = await resultOf<CryptoKey | undefined>(database.transaction(SEAL).objectStore(SEAL).get(SEAL));
  if (storedKey) return storedKey;
  const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await writeToDisk(database, SEAL, (objectStore) => objectStore.put(newKey, SEAL));
  return newKey;
}

async function encrypt(text: string, key: CryptoKey): Promise<EncryptedText> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  return { iv, data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text)) };
}

/** Only secrets are encrypted. */
async function decrypt(value: string | EncryptedText, key: CryptoKey): Promise<string> {
  if (typeof value === 'string') return value;
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv: value.iv }, key, value.data));
}

const reopenDatabase = shareRunningCall(async (openStore: Store) => {
  openStore.database.close();
  openStore.database = await openDatabase();
});

/** Retries after an error, because phones close the database of an app in the background. */
async function storeChange(change: (texts: IDBObjectStore) => IDBRequest): Promise<void> {
  if (!store) return;
  try {
    await writeToDisk(store.database, TEXTS, change);
  } catch {
    await reopenDatabase(store);
    await writeToDisk(store.database, TEXTS, change);
  }
}

/** In milliseconds. `flush` doesn't wait any longer for the disk. */
const MAX_FLUSH_TIME = 5000;
/** In milliseconds. If a change takes longer, the disk counts as blocked, and `flush` doesn't wait at all. */
const BLOCKED_AFTER = 60_000;

let lastChange: Promise<unknown> = Promise.resolve();
let isDiskBlocked = false;

/** If the device has no room for a change, the change is lost when the app ends. */
async function tryToStoreChange(change: (texts: IDBObjectStore) => IDBRequest): Promise<void> {
  lastChange = storeChange(change).catch(() => {});
  isDiskBlocked = (await withTimeout<unknown>(BLOCKED_AFTER, lastChange, 'late')) === 'late';
}

export const storage = {
  /** Call this at the start of the app, before any text is read. */
  async open(): Promise<void> {
    const database = await openDatabase();
    const encryptionKey = await loadEncryptionKey(database);
    const texts = database.transaction(TEXTS).objectStore(TEXTS);
    const [keys, values] = await Promise.all([resultOf(texts.getAllKeys()), resultOf(texts.getAll())]);
    const entries = keys.map(async (key, index) => [String(key), await decrypt(values[index], encryptionKey)] as const);
    for (const [key, text] of await Promise.all(entries)) textsByKey.set(key, text);
    store = { database, encryptionKey };
  },

  get: (key: string): string | null => textsByKey.get(key) ?? null,

  set(key: string, value: string): void {
    textsByKey.set(key, value);
    void tryToStoreChange((texts) => texts.put(value, key));
  },

  /** Encrypts the text, so that nobody can read it from the files of the device. */
  async setSecret(key: string, value: string): Promise<void> {
    textsByKey.set(key, value);
    if (!store) return;
    // Encrypt before the transaction begins, because it would end while it waits for the result.
    const encryptedText = await encrypt(value, store.encryptionKey);
    // Don't store the text if it was replaced or removed meanwhile.
    if (textsByKey.get(key) !== value) return;
    await storeChange((texts) => texts.put(encryptedText, key));
  },

  remove(key: string): void {
    textsByKey.delete(key);
    void tryToStoreChange((texts) => texts.delete(key));
  },

  /** Waits until all changes are on the disk, but only for a few seconds. For a secret, await `setSecret` instead. */
  async flush(): Promise<void> {
    if (!isDiskBlocked) await withTimeout(MAX_FLUSH_TIME, lastChange, undefined);
  },

  keys: (): string[] => [...textsByKey.keys()],

  clear(): void {
    textsByKey.clear();
    void tryToStoreChange((texts) => texts.clear());
  },
};
