import { shouldShowAsIncomplete } from '#core/review/unanswered';
import type { Rating } from '#database/rows';
import type { CodeRow } from '#session/rows';
import { groupBy } from '#values/lists';
import { copyNumberOf, dayKey } from '#values/time/dayKey';
import { keyOrBlank } from '#values/varcheck';

export interface ReviewTile {
  type: CodeRow;
  /** The number of the copy, if a review is filled in several times a day. The first copy has the number 0. */
  copyNumber: number;
  /** The key of today's review. The reviews of a job don't have it. */
  key?: string;
  riid?: string;
  /** The diary entry for which the review was filled in. It is empty if the review is about the whole job or day. */
  ddid: string;
  isIncomplete: boolean;
}

/** Returns the tile of a review. If the review is about items, there is a tile for each item instead. */
function createTiles(rows: readonly Rating[], values: Omit<ReviewTile, 'riid' | 'isIncomplete'>): ReviewTile[] {
  const itemIds = [...new Set(rows.flatMap(({ riid }) => keyOrBlank(riid) || []))];
  const tile = { ...values, isIncomplete: rows.some(shouldShowAsIncomplete) };
  if (!itemIds.length) return rows.length ? [tile] : [];
  itemIds.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  return itemIds.map((riid) => ({ ...tile, riid }));
}

/**
 * Returns the tiles for the reviews of a job, separately for each diary entry. If `day` is given, returns the tiles for
 * the reviews of that day, with one tile for each copy. `rows` are the stored answers.
 */
export function reviewTiles(rows: readonly Rating[], types: readonly CodeRow[], day?: string): ReviewTile[] {
  return types.flatMap((type) => {
    const rowsOfType = rows.filter(({ ratype }) => ratype && ratype === type.ccode);
    const entries = [...groupBy(rowsOfType, ({ ddid }) => keyOrBlank(ddid))];
    if (!day) return entries.flatMap(([ddid, rowsOfEntry]) => createTiles(rowsOfEntry, { type, copyNumber: 0, ddid }));
    const tiles: ReviewTile[] = [];
    for (let copy = 0; ; copy++) {
      const rowsOfCopy = rowsOfType.filter(({ rpidnumber }) => copyNumberOf(rpidnumber) === copy);
      if (!rowsOfCopy.length) return tiles;
      tiles.push(...createTiles(rowsOfCopy, { type, copyNumber: copy, key: dayKey(day, copy), ddid: '' }));
    }
  });
}
