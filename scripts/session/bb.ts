const notes = new Map<string, unknown>();

const read = (key: string): unknown => (notes.has(key) ? notes.get(key) : '');

/** The blackboard: short-lived values that screens hand to one another, by reference. Every logout wipes it. */
export const bb = {
  /** What stands under the key; the empty text when nothing does. The caller names the type he left there. */
  get: <T = unknown>(key: string): T => read(key) as T,

  getOnce<T = unknown>(key: string): T {
    const value = read(key) as T;
    notes.delete(key);
    return value;
  },

  set: (key: string, value?: unknown): void => void notes.set(key, value),
  del: (key: string): void => void notes.delete(key),
  clear: (): void => notes.clear(),
};
