import { toHtml } from '#values/text/notes';

type Tree = Record<string, unknown>;

const isObjectOrArray = (value: unknown): value is Tree =>
  Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]';

/** Arrays are replaced. A null replaces nothing, and becomes an empty object if there is no old value. */
function merge(target: unknown, source: unknown): unknown {
  if (source === null) return target ?? {};
  if (Array.isArray(source)) return source.map((element) => merge(undefined, element));
  if (!isObjectOrArray(source)) return source;
  const merged = isObjectOrArray(target) ? target : {};
  for (const key of Object.keys(source)) {
    // A manipulated reply of the server could otherwise change the prototype of all objects.
    if (key === '__proto__') continue;
    const oldValue = Object.hasOwn(merged, key) ? merged[key] : undefined;
    merged[key] = merge(oldValue, source[key]);
  }
  return merged;
}

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  /**
   * For devices where the on-screen keyboard stays open after the field has lost the focus. The keyboard closes while
   * all fields are disabled.
   */
  hideiOSKeyboard(): void {
    const inputs = document.querySelectorAll<HTMLInputElement>('input:enabled');
    for (const input of inputs) input.disabled = true;
    setTimeout(() => {
      for (const input of inputs) input.disabled = false;
    }, 75);
  },
  toHtml,
  /** Changes the target and returns it. Objects and arrays from the sources are copied. */
  extend<T extends object, S extends object>(target?: T | null, ...sources: (S | null | undefined)[]): T & S {
    return sources.reduce<unknown>((merged, source) => merge(merged, source ?? null), target ?? {}) as T & S;
  },
  clone: <T extends object>(record: T): T => ({ ...record }),
  /** Despite its name, this function calls no other function for the promises. */
  mapAll: <T>(running?: Iterable<T | PromiseLike<T>> | null): Promise<Awaited<T>[]> => Promise.all(running ?? []),
};
