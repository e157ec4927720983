import { drawable } from '#session/current';
import { type CatalogueEntry, catalogue } from './catalogue';

/** The entry that was tapped last, and the line that came of it, once that is stored. A line that no catalogue has needs no entry. */
export const tapped = drawable({ entry: 0, line: 0 });

const idOf = (entry?: CatalogueEntry): number => entry?.tableID ?? 0;

/** Called at the tap: from then on no button acts on the good before. */
export function startTap(entry?: CatalogueEntry): void {
  if (entry && tapped.entry === entry.tableID) return;
  Object.assign(tapped, { entry: idOf(entry), line: 0 });
  catalogue.entries.select(entry);
}

export const forgetTap = (): void => startTap();

/** The line of a tap is there. Another good may have been tapped meanwhile. */
export function noteLine(line: number, entry?: CatalogueEntry): void {
  if (tapped.entry === idOf(entry)) tapped.line = line;
}
