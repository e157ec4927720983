/**
 * What may stand on the blackboard. Who owns a note adds its key beside his code:
 * `declare module '#session/bb' { interface Notes { checkOff: CheckOff } }`.
 */
export interface BlackboardValues {
  /** Reviews and files belong to the current diary entry, not to the whole job. */
  isDiary: boolean;
  /** The visits that the diary lists, by `ddid` and in their order: the workflow leads from one to the next. */
  diaries: string[];
  /** The task whose page is open. */
  MenuCode: string;
  MenuDate: string;
  MenuDesc: string;
  MenuFunc: () => unknown;
  Syncing: boolean;
  SyncingFiles: boolean;
  mapGeoString: string;
  mapGeoCoords: { lat: number; lng: number };
  mapAddressString: string;
}

const notes = new Map<keyof BlackboardValues, unknown>();

/** What stands under the key; the empty text when nothing does. */
const get = <K extends keyof BlackboardValues>(key: K): BlackboardValues[K] | '' =>
  (notes.get(key) as BlackboardValues[K]) ?? '';

/** The blackboard: short-lived values that screens hand to one another, by reference. Every logout wipes it. */
export const bb = {
  get,

  getOnce<K extends keyof BlackboardValues>(key: K): BlackboardValues[K] | '' {
    const value = get(key);
    notes.delete(key);
    return value;
  },

  /** Keeps what stands under these keys now; the answer puts it back. */
  copy(keys: readonly (keyof BlackboardValues)[]): () => void {
    const kept = keys.map((key) => [key, notes.get(key)] as const);
    return () => {
      for (const [key, value] of kept) notes.set(key, value);
    };
  },

  set: <K extends keyof BlackboardValues>(key: K, value: BlackboardValues[K] | ''): void => void notes.set(key, value),
  del: (key: keyof BlackboardValues): void => void notes.delete(key),
  clear: (): void => notes.clear(),
};
