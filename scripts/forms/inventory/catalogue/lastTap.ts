import { createState } from '#session/current';
import { type CatalogueEntry, catalogue } from './catalogue';

/**
 * The catalogue entry that the user has tapped last, and the line that was added or changed by this tap. `lineId` is 0
 * until the line is stored. `entry` is 0 for an item that is not in the catalogue.
 */
export const lastTap = createState({ entry: 0, lineId: 0 });

const idOf = (entry?: CatalogueEntry): number => entry?.tableID ?? 0;

/** Call this as soon as the user taps an entry, so that no button still acts on the line of the tap before. */
export function recordTap(entry?: CatalogueEntry): void {
  if (entry && lastTap.entry === entry.tableID) return;
  Object.assign(lastTap, { entry: idOf(entry), lineId: 0 });
  catalogue.entries.select(entry);
}

export const clearLastTap = (): void => recordTap();

/** Call this when the line of a tap is stored. Does nothing if the user has tapped another entry meanwhile. */
export function recordLineOfTap(lineId: number, entry?: CatalogueEntry): void {
  if (lastTap.entry === idOf(entry)) lastTap.lineId = lineId;
}
