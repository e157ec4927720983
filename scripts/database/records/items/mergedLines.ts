import { events } from '#session/events';

/*
 * When somebody scans an unknown label, the app creates a placeholder line. Once the real item has arrived, the
 * placeholder is merged into it and deleted. A form, a dialog or the camera may still be open for the placeholder and
 * know only its row id. What they save belongs to the item, so this file remembers which row id has replaced which.
 */
const itemIdsByMergedLine = new Map<string, number>();

// The next user has other rows with the same ids.
events.on('sessionReset', () => itemIdsByMergedLine.clear());

export const recordMergedLine = (lineId: number, itemId: number): unknown =>
  itemIdsByMergedLine.set(String(lineId), itemId);

/** Forgets that a line was merged, because it exists again: a colleague's changes have restored it. */
export const clearMergedLine = (lineId: number): unknown => itemIdsByMergedLine.delete(String(lineId));

/** Returns the row id of the item into which a line was merged. If it wasn't merged, returns the given id. */
export function latestLineId<V>(lineId: V): V | number {
  const itemId = itemIdsByMergedLine.get(String(lineId));
  return itemId === undefined ? lineId : (latestLineId(itemId) as number);
}
