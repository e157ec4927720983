import { signal } from '@preact/signals-core';
import { isOneMaterialOnly } from '#records/items/adding/itemPacking';
import { findMaterial, formatPacking, type PackingColumns, packsOf } from '#records/items/packing/packList';
import { varcheck } from '#values/varcheck';

/** A counter shows whole pieces once it is tapped on from a fraction, and counts on from what it shows. */
type Count = { quantity: string; shownQuantity: string };

const number = varcheck.getValidParseFloatValue;

/** The materials being counted for an item. Nothing is stored from here. */
export class PackCounters {
  /** A cleared code keeps its place. */
  readonly #counts = signal<Record<string, Count | undefined>>({});
  #volume = 0;

  load(packing: PackingColumns, totalVolume: string): void {
    const counts = packsOf(packing).map(({ code, quantity }) => [code, { quantity, shownQuantity: quantity }]);
    this.#counts.value = Object.fromEntries(counts);
    this.#volume = number(totalVolume);
  }

  shownQuantity = (code: string): string => this.#counts.value[code]?.shownQuantity || '0';

  isCounted = (code: string): boolean => !!this.#counts.value[code];

  #set(code: string, count?: Count): void {
    this.#counts.value = { ...this.#counts.value, [code]: count };
  }

  clear = (code: string): void => this.#set(code);

  /**
   * The first tap on a material that goes by volume takes what the item needs. Refuses a second kind where one is
   * allowed.
   */
  incPacking(code: string): boolean {
    const now = number(this.shownQuantity(code));
    const hasOther = Object.keys(this.#counts.value).some((other) => other !== code && this.isCounted(other));
    if (!now && hasOther && isOneMaterialOnly()) return false;
    const needed = (this.#volume * number(findMaterial(code).cpackvolused)).toFixed(2);
    if (!now && Number(needed) > 0) this.#set(code, { quantity: needed, shownQuantity: needed });
    else
      this.#set(code, { quantity: String(Number((now + 1).toFixed(2))), shownQuantity: String(Math.trunc(now + 1)) });
    return true;
  }

  get packing(): PackingColumns {
    const counts = Object.entries(this.#counts.value);
    return formatPacking(counts.flatMap(([code, count]) => (count ? { code, quantity: count.quantity } : [])));
  }
}
