import { createState } from '#session/current';
import { type CatalogueEntry, catalogue } from './catalogue';

/** The entry that was tapped last, and the line that came of it, once that is stored. A line that no catalogue has needs no entry. */
export const lastTap = createState({ entry: 0, lineId: 0 });

const idOf = (entry?: CatalogueEntry): number => entry?.tableID ?? 0;

/** Called at the tap: from then on no button acts on the good before. */
export function recordTap(entry?: CatalogueEntry): void {
  if (entry && lastTap.entry === entry.tableID) return;
  Object.assign(lastTap, { entry: idOf(entry), lineId: 0 });
  catalogue.entries.select(entry);
}

export const clearLastTap = (): void => recordTap();

/** The line of a tap is there. Another good may have been tapped meanwhile. */
export function recordLineOfTap(line: number, entry?: CatalogueEntry): void {
  if (lastTap.entry === idOf(entry)) lastTap.lineId = line;
}
