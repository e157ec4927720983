import { events } from '#session/events';

/*
 * A line that was made for an unknown label goes when its piece has come. A form, a window or the camera that was opened
 * for the line may still hold its row id: what comes of them is meant for the piece.
 */
const pieces = new Map<string, number>();

// The next user has other rows under these ids.
events.on('sessionReset', () => pieces.clear());

export const recordMergedLine = (line: number, piece: number): unknown => pieces.set(String(line), piece);

/** A colleague's work in a line brings it back. */
export const clearMergedLine = (line: number): unknown => pieces.delete(String(line));

/** The row id under which a line stands now. */
export function latestLineId<V>(id: V): V | number {
  const piece = pieces.get(String(id));
  return piece === undefined ? id : (latestLineId(piece) as number);
}
