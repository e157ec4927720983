import { batch, type Signal, signal } from '@preact/signals-core';

/** A set, such as the ticked rows of a list. Who asks for one key follows that key alone, however many there are. */
export class ReactiveSet<K> {
  readonly #keys = new Set<K>();
  readonly #each = new Map<K, Signal<boolean>>();
  readonly #changes = signal(0);

  has(key: K): boolean {
    const state = this.#each.get(key) ?? signal(this.#keys.has(key));
    this.#each.set(key, state);
    return state.value;
  }

  get keys(): K[] {
    void this.#changes.value;
    return [...this.#keys];
  }

  get size(): number {
    void this.#changes.value;
    return this.#keys.size;
  }

  set(keys: Iterable<K>, on = true): void {
    batch(() => {
      for (const key of keys) {
        if (on) this.#keys.add(key);
        else this.#keys.delete(key);
        const state = this.#each.get(key);
        if (state) state.value = on;
      }
      this.#changes.value = this.#changes.peek() + 1;
    });
  }

  toggle(key: K): void {
    this.set([key], !this.#keys.has(key));
  }

  /** Only these may stay marked: the others have left the list. */
  retainOnly(keys: Iterable<K>): void {
    const kept = new Set(keys);
    this.set(
      [...this.#keys].filter((key) => !kept.has(key)),
      false,
    );
  }

  clear(): void {
    this.set([...this.#keys], false);
  }
}
