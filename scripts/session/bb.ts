/**
 * The values that the blackboard can have. Each module adds its own ones beside its code:
 * `declare module '#session/bb' { interface BlackboardValues { checkOff: CheckOff } }`.
 */
export interface BlackboardValues {
  /** Whether reviews and files belong to the current diary entry. Otherwise they belong to the whole job. */
  isDiary: boolean;
  /** The keys (`ddid`) of the appointments in the diary, in their order. The workflow goes from one to the next. */
  diaries: string[];
  /** The task of the day whose page is open: its code, date and title, and what is called when it is finished. */
  MenuCode: string;
  MenuDate: string;
  MenuDesc: string;
  MenuFunc: () => unknown;
  /** Is true while the app synchronises or deletes its data. `removal.wrapper` then starts its range a day earlier. */
  Syncing: boolean;
  SyncingFiles: boolean;
  /** The last position of the device, such as "-33.87,151.21", or "-1,-1" if it is unknown. */
  mapGeoString: string;
  mapGeoCoords: { lat: number; lng: number };
  /** The address at this position. */
  mapAddressString: string;
}

const values = new Map<keyof BlackboardValues, unknown>();

const get = <K extends keyof BlackboardValues>(key: K): BlackboardValues[K] | '' =>
  (values.get(key) as BlackboardValues[K]) ?? '';

/**
 * The blackboard: one screen stores a value here for another screen, for example the message that should be opened. All
 * values are deleted when the user signs out.
 */
export const bb = {
  get,

  getOnce<K extends keyof BlackboardValues>(key: K): BlackboardValues[K] | '' {
    const value = get(key);
    values.delete(key);
    return value;
  },

  /** Returns the function that restores the present values. */
  copy(keys: readonly (keyof BlackboardValues)[]): () => void {
    const copiedValues = keys.map((key) => [key, values.get(key)] as const);
    return () => {
      for (const [key, value] of copiedValues) values.set(key, value);
    };
  },

  set: <K extends keyof BlackboardValues>(key: K, value: BlackboardValues[K] | ''): void => void values.set(key, value),
  del: (key: keyof BlackboardValues): void => void values.delete(key),
  clear: (): void => values.clear(),
};
