import { events } from '#session/events';

/*
 * When somebody scans an unknown label, the app creates a placeholder. Once the real item is received, the placeholder
 * is merged into it and deleted. A form, a dialog or the camera may still be open for the placeholder, and what they
 * save belongs to the item. So this map has the row ID of the item for each merged line.
 */
const itemIdsByMergedLine = new Map<string, number>();

// The next user may have other rows with the same row IDs.
events.on('sessionReset', () => itemIdsByMergedLine.clear());

export const recordMergedLine = (lineId: number, itemId: number): unknown =>
  itemIdsByMergedLine.set(String(lineId), itemId);

export const forgetMerge = (lineId: number): unknown => itemIdsByMergedLine.delete(String(lineId));

/** Returns the given row ID if the line wasn't merged. */
export function latestLineId<V>(lineId: V): V | number {
  const itemId = itemIdsByMergedLine.get(String(lineId));
  return itemId === undefined ? lineId : (latestLineId(itemId) as number);
}
