import { shareRunningCall } from '#values/queue';
import { withTimeout } from './timing';

/**
 * Short texts by key that outlive the app. They are read from memory and written through to IndexedDB: the browser's
 * local storage reaches the disk only seconds later, so a phone killed right after a login would forget who works on it.
 */
const kept = new Map<string, string>();

const TEXTS = 'texts';
const SEAL = 'seal';

/** A secret as it lies on the device: the key that opens it can be used there, but never read or copied. */
interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

interface Store {
  database: IDBDatabase;
  seal: CryptoKey;
}

let store: Store | undefined;

const answer = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Comes back when the disk has it: a request is answered before. */
function change(database: IDBDatabase, name: string, make: (texts: IDBObjectStore) => IDBRequest): Promise<unknown> {
  const transaction = database.transaction(name, 'readwrite', { durability: 'strict' });
  make(transaction.objectStore(name));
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
  return answer(request);
}

async function openSeal(database: IDBDatabase): Promise<CryptoKey> {
  const found = await answer<CryptoKey | undefined>(database.transaction(SEAL).objectStore(SEAL).get(SEAL));
  if (found) return found;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await change(database, SEAL, (seals) => seals.put(made, SEAL));
  return made;
}

async function enseal(text: string, seal: CryptoKey): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  return { iv, data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, seal, new TextEncoder().encode(text)) };
}

async function unseal(value: string | Sealed, seal: CryptoKey): Promise<string> {
  if (typeof value === 'string') return value;
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv: value.iv }, seal, value.data));
}

const reopen = shareRunningCall(async (own: Store) => {
  own.database.close();
  own.database = await openDatabase();
});

/** Phones close the database of an app that was put aside: then it is opened again, and the change is made there. */
async function keep(make: (texts: IDBObjectStore) => IDBRequest): Promise<void> {
  if (!store) return;
  try {
    await change(store.database, TEXTS, make);
  } catch {
    await reopen(store);
    await change(store.database, TEXTS, make);
  }
}

/** Milliseconds: how long somebody waits for the device, and after how much silence nobody begins to. */
const PATIENCE = 5000;
const SILENCE = 60_000;

/** Changes are stored one after the other. */
let last: Promise<unknown> = Promise.resolve();
let isSilent = false;

/** The text is known until the app ends, also where the device has no room to keep it. */
async function keepIfPossible(make: (texts: IDBObjectStore) => IDBRequest): Promise<void> {
  last = keep(make).catch(() => {});
  isSilent = (await withTimeout<unknown>(SILENCE, last, 'late')) === 'late';
}

export const storage = {
  /** Reads what earlier runs have kept; until then every key is absent. */
  async open(): Promise<void> {
    const database = await openDatabase();
    const seal = await openSeal(database);
    const texts = database.transaction(TEXTS).objectStore(TEXTS);
    const [keys, values] = await Promise.all([answer(texts.getAllKeys()), answer(texts.getAll())]);
    const entries = keys.map(async (key, place) => [String(key), await unseal(values[place], seal)] as const);
    for (const [key, text] of await Promise.all(entries)) kept.set(key, text);
    store = { database, seal };
  },

  get: (key: string): string | null => kept.get(key) ?? null,

  set(key: string, value: string): void {
    kept.set(key, value);
    void keepIfPossible((texts) => texts.put(value, key));
  },

  /** Keeps a text that nobody may read from the device's storage. */
  async setSecret(key: string, value: string): Promise<void> {
    kept.set(key, value);
    if (!store) return;
    // Sealed first: a transaction ends while it waits for something else.
    const sealed = await enseal(value, store.seal);
    // Meanwhile it may have been replaced or removed.
    if (kept.get(key) !== value) return;
    await keep((texts) => texts.put(sealed, key));
  },

  remove(key: string): void {
    kept.delete(key);
    void keepIfPossible((texts) => texts.delete(key));
  },

  /** Comes back when all that was set and removed so far outlives the app, as far as the device can keep it. */
  async flush(): Promise<void> {
    if (!isSilent) await withTimeout(PATIENCE, last, undefined);
  },

  keys: (): string[] => [...kept.keys()],

  clear(): void {
    kept.clear();
    void keepIfPossible((texts) => texts.clear());
  },
};
