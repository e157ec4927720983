import { signal } from '@preact/signals-core';
import { isOneMaterialOnly } from '#records/items/adding/itemPacking';
import { findMaterial, formatPacking, type PackingColumns, packsOf } from '#records/items/packing/packList';
import { varcheck } from '#values/varcheck';

/** After a tap on "2.50", the counter shows "3", but 3.50 are stored. After the next tap, 4 are shown and stored. */
type MaterialCount = { quantity: string; shownQuantity: string };

const parseNumber = varcheck.getValidParseFloatValue;

export class PackCounters {
  /** By the codes of the materials. A cleared material stays as undefined, so that the order is kept. */
  readonly #counts = signal<Record<string, MaterialCount | undefined>>({});
  #totalVolume = 0;

  load(packing: PackingColumns, totalVolume: string): void {
    const counts = packsOf(packing).map(({ code, quantity }) => [code, { quantity, shownQuantity: quantity }]);
    this.#counts.value = Object.fromEntries(counts);
    this.#totalVolume = parseNumber(totalVolume);
  }

  shownQuantity = (code: string): string => this.#counts.value[code]?.shownQuantity || '0';

  isCounted = (code: string): boolean => !!this.#counts.value[code];

  #setCount(code: string, count?: MaterialCount): void {
    this.#counts.value = { ...this.#counts.value, [code]: count };
  }

  clear = (code: string): void => this.#setCount(code);

  /**
   * For a material that is used by volume, such as wrap, the first tap adds as much as the item needs, for example
   * 2.50. Returns false if the item already has another material, and the company allows only one.
   */
  incPacking(code: string): boolean {
    const currentQuantity = parseNumber(this.shownQuantity(code));
    const hasOtherMaterial = Object.keys(this.#counts.value).some((other) => other !== code && this.isCounted(other));
    if (!currentQuantity && hasOtherMaterial && isOneMaterialOnly()) return false;
    const { cpackvolused: quantityPerVolume } = findMaterial(code);
    const neededQuantity = (this.#totalVolume * parseNumber(quantityPerVolume)).toFixed(2);
    const isUsedByVolume = Number(neededQuantity) > 0;
    if (!currentQuantity && isUsedByVolume) {
      this.#setCount(code, { quantity: neededQuantity, shownQuantity: neededQuantity });
    } else {
      const newQuantity = currentQuantity + 1;
      this.#setCount(code, {
        quantity: String(Number(newQuantity.toFixed(2))),
        shownQuantity: String(Math.trunc(newQuantity)),
      });
    }
    return true;
  }

  get packing(): PackingColumns {
    const counts = Object.entries(this.#counts.value);
    return formatPacking(counts.flatMap(([code, count]) => (count ? { code, quantity: count.quantity } : [])));
  }
}
