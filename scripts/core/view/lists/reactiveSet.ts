import { batch, type Signal, signal } from '@preact/signals-core';

/**
 * Lists use this set for the keys of their ticked rows. An `effect` that calls `has` only runs again when this one key
 * is added or removed. So a tick redraws a single row, even in a list of thousands.
 */
export class ReactiveSet<K> {
  readonly #keys = new Set<K>();
  readonly #signalsByKey = new Map<K, Signal<boolean>>();
  readonly #changeCount = signal(0);

  has(key: K): boolean {
    const isInSet = this.#signalsByKey.get(key) ?? signal(this.#keys.has(key));
    this.#signalsByKey.set(key, isInSet);
    return isInSet.value;
  }

  get keys(): K[] {
    // Reading the signal makes the calling effect depend on all keys.
    void this.#changeCount.value;
    return [...this.#keys];
  }

  get size(): number {
    void this.#changeCount.value;
    return this.#keys.size;
  }

  set(keys: Iterable<K>, isIncluded = true): void {
    batch(() => {
      for (const key of keys) {
        if (isIncluded) this.#keys.add(key);
        else this.#keys.delete(key);
        const isInSet = this.#signalsByKey.get(key);
        if (isInSet) isInSet.value = isIncluded;
      }
      this.#changeCount.value = this.#changeCount.peek() + 1;
    });
  }

  toggle(key: K): void {
    this.set([key], !this.#keys.has(key));
  }

  /** For a reload, after which some of the ticked rows may have left the list. */
  retainOnly(keys: Iterable<K>): void {
    const keysToKeep = new Set(keys);
    this.set(
      [...this.#keys].filter((key) => !keysToKeep.has(key)),
      false,
    );
  }

  clear(): void {
    this.set([...this.#keys], false);
  }
}
