import { createState } from '#session/current';
import { type CatalogueEntry, catalogue } from './catalogue';

/**
 * The row IDs of the tapped entry, and of the item that this tap has added or changed. `itemId` is 0 until the item is
 * stored, and `entry` is 0 for an item that isn't in the catalogue.
 */
export const lastTap = createState({ entry: 0, itemId: 0 });

const idOf = (entry?: CatalogueEntry): number => entry?.tableID ?? 0;

/** Call this as soon as the user taps an entry of the catalogue, so that no button still acts on the item before. */
export function recordTap(entry?: CatalogueEntry): void {
  if (entry && lastTap.entry === entry.tableID) return;
  Object.assign(lastTap, { entry: idOf(entry), itemId: 0 });
  catalogue.entries.select(entry);
}

export const clearLastTap = (): void => recordTap();

/** Does nothing if the user has tapped another entry meanwhile. */
export function recordItemOfTap(itemId: number, entry?: CatalogueEntry): void {
  if (lastTap.entry === idOf(entry)) lastTap.itemId = itemId;
}
