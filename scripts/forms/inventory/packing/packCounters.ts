import { signal } from '@preact/signals-core';
import { isSinglePack } from '#records/items/adding/itemPacking';
import { material, type Packed, packed, packsOf } from '#records/items/packing/packList';
import { varcheck } from '#values/varcheck';

/** A counter shows whole pieces once it is tapped on from a fraction, and counts on from what it shows. */
type Count = { quantity: string; shown: string };

const number = varcheck.getValidParseFloatValue;

/** The materials being counted for an item. Nothing is stored from here. */
export class PackCounters {
  /** A cleared code keeps its place. */
  readonly #counts = signal<Record<string, Count | undefined>>({});
  #volume = 0;

  load(packing: Packed, totalVolume: string): void {
    const counts = packsOf(packing).map(({ code, quantity }) => [code, { quantity, shown: quantity }]);
    this.#counts.value = Object.fromEntries(counts);
    this.#volume = number(totalVolume);
  }

  shown = (code: string): string => this.#counts.value[code]?.shown || '0';

  has = (code: string): boolean => !!this.#counts.value[code];

  #set(code: string, count?: Count): void {
    this.#counts.value = { ...this.#counts.value, [code]: count };
  }

  clear = (code: string): void => this.#set(code);

  /** The first tap on a material that goes by volume takes what the item needs. Refuses a second kind where one is allowed. */
  incPacking(code: string): boolean {
    const now = number(this.shown(code));
    const hasOther = Object.keys(this.#counts.value).some((other) => other !== code && this.has(other));
    if (!now && hasOther && isSinglePack()) return false;
    const needed = (this.#volume * number(material(code).cpackvolused)).toFixed(2);
    if (!now && Number(needed) > 0) this.#set(code, { quantity: needed, shown: needed });
    else this.#set(code, { quantity: String(Number((now + 1).toFixed(2))), shown: String(Math.trunc(now + 1)) });
    return true;
  }

  get packing(): Packed {
    const counts = Object.entries(this.#counts.value);
    return packed(counts.flatMap(([code, count]) => (count ? { code, quantity: count.quantity } : [])));
  }
}
