import { toHtml } from '#values/text/notes';

type Tree = Record<string, unknown>;

const isTree = (value: unknown): value is Tree =>
  Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]';

/** A null overwrites nothing; "__proto__", which a reply could name, would reach into every object. */
function merge(target: unknown, source: unknown): unknown {
  if (source === null) return target ?? {};
  if (Array.isArray(source)) return source.map((element) => merge(undefined, element));
  if (!isTree(source)) return source;
  const merged = isTree(target) ? target : {};
  for (const key of Object.keys(source)) {
    if (key !== '__proto__') merged[key] = merge(Object.hasOwn(merged, key) ? merged[key] : undefined, source[key]);
  }
  return merged;
}

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  /** For devices whose keyboard stays open after the focus has gone: it closes when no input can be typed into. */
  hideiOSKeyboard(): void {
    const inputs = document.querySelectorAll<HTMLInputElement>('input:enabled');
    for (const input of inputs) input.disabled = true;
    setTimeout(() => {
      for (const input of inputs) input.disabled = false;
    }, 75);
  },
  toHtml,
  /** Merges deeply into the target; what it takes over from the sources are copies. */
  extend<T extends object, S extends object>(target?: T | null, ...sources: (S | null | undefined)[]): T & S {
    return sources.reduce<unknown>((merged, source) => merge(merged, source ?? null), target ?? {}) as T & S;
  },
  clone: <T extends object>(record: T): T => ({ ...record }),
  mapAll: <T>(running?: Iterable<T | PromiseLike<T>> | null): Promise<Awaited<T>[]> => Promise.all(running ?? []),
};
