import { toHtml } from '#values/text/notes';

type Tree = Record<string, unknown>;

/** Whether a value is an array or a plain object, so that it can be merged. */
const isObjectOrArray = (value: unknown): value is Tree =>
  Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]';

/**
 * Merges the source into the target and returns the result. Objects are merged property by property, and arrays are
 * replaced. A null in the source doesn't replace anything, and becomes an empty object if there is no old value. Skips
 * the key "__proto__": a manipulated reply of the server could otherwise change the prototype of all objects.
 */
function merge(target: unknown, source: unknown): unknown {
  if (source === null) return target ?? {};
  if (Array.isArray(source)) return source.map((element) => merge(undefined, element));
  if (!isObjectOrArray(source)) return source;
  const merged = isObjectOrArray(target) ? target : {};
  for (const key of Object.keys(source)) {
    if (key === '__proto__') continue;
    const oldValue = Object.hasOwn(merged, key) ? merged[key] : undefined;
    merged[key] = merge(oldValue, source[key]);
  }
  return merged;
}

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  /**
   * Closes the on-screen keyboard on devices where it stays open after the field has lost the focus. Disables all
   * fields for a moment, so that the device has no reason to show the keyboard.
   */
  hideiOSKeyboard(): void {
    const inputs = document.querySelectorAll<HTMLInputElement>('input:enabled');
    for (const input of inputs) input.disabled = true;
    setTimeout(() => {
      for (const input of inputs) input.disabled = false;
    }, 75);
  },
  toHtml,
  /** Merges the sources into the target and returns it. Objects and arrays from the sources are copied. */
  extend<T extends object, S extends object>(target?: T | null, ...sources: (S | null | undefined)[]): T & S {
    return sources.reduce<unknown>((merged, source) => merge(merged, source ?? null), target ?? {}) as T & S;
  },
  clone: <T extends object>(record: T): T => ({ ...record }),
  /** Waits for all promises and returns their results in order. Despite its name, it calls no function for them. */
  mapAll: <T>(running?: Iterable<T | PromiseLike<T>> | null): Promise<Awaited<T>[]> => Promise.all(running ?? []),
};
