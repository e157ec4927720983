import { events } from '#session/events';

/*
 * When somebody scans an unknown label, the app creates a placeholder. Once the real item is received from the server,
 * the placeholder is merged into it and deleted. A form, a dialog or the camera may still be open for the placeholder,
 * and what they save belongs to the item. This map therefore has, for each merged line, the row ID of its item.
 */
const itemIdsByMergedLine = new Map<string, number>();

// The next user may have other rows with the same row IDs.
events.on('sessionReset', () => itemIdsByMergedLine.clear());

/** Remembers that a line was merged into an item. Both arguments are row IDs. */
export const recordMergedLine = (lineId: number, itemId: number): unknown =>
  itemIdsByMergedLine.set(String(lineId), itemId);

/** Forgets that a line was merged into an item. Called when the changes of a colleague have restored the line. */
export const forgetMerge = (lineId: number): unknown => itemIdsByMergedLine.delete(String(lineId));

/** Returns the row ID of the item into which a line was merged. If the line wasn't merged, returns its own row ID. */
export function latestLineId<V>(lineId: V): V | number {
  const itemId = itemIdsByMergedLine.get(String(lineId));
  return itemId === undefined ? lineId : (latestLineId(itemId) as number);
}
