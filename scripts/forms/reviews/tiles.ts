import { shouldMarkTile } from '#core/review/unanswered';
import type { Rating } from '#database/rows';
import type { CodeRow } from '#session/rows';
import { groupBy } from '#values/lists';
import { copyNumberOf, dayKey } from '#values/time/dayKey';
import { keyOrBlank } from '#values/varcheck';

export interface ReviewTile {
  type: CodeRow;
  /** Which of the day's copies; 0 for the first, and for a job's review. */
  copy: number;
  /** For a day's review. */
  key?: string;
  riid?: string;
  /** The diary entry that it was filled in for; empty for the job or the day as a whole. */
  ddid: string;
  isIncomplete: boolean;
}

/** A review about items has a tile for each of them, and none of its own. */
function tilesOfReview(rows: readonly Rating[], tile: Omit<ReviewTile, 'riid' | 'isIncomplete'>): ReviewTile[] {
  const items = [...new Set(rows.flatMap(({ riid }) => keyOrBlank(riid) || []))];
  const whole = { ...tile, isIncomplete: rows.some(shouldMarkTile) };
  if (!items.length) return rows.length ? [whole] : [];
  items.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  return items.map((riid) => ({ ...whole, riid }));
}

/** The reviews among a job's rows, each visit's by itself; with `day`, that day's reviews and their copies up to the first that is missing. */
export function reviewTiles(rows: readonly Rating[], types: readonly CodeRow[], day?: string): ReviewTile[] {
  return types.flatMap((type) => {
    const own = rows.filter(({ ratype }) => ratype && ratype === type.ccode);
    const visits = [...groupBy(own, ({ ddid }) => keyOrBlank(ddid))];
    if (!day) return visits.flatMap(([ddid, ofVisit]) => tilesOfReview(ofVisit, { type, copy: 0, ddid }));
    const tiles: ReviewTile[] = [];
    for (let copy = 0; ; copy++) {
      const ofCopy = own.filter(({ rpidnumber }) => copyNumberOf(rpidnumber) === copy);
      if (!ofCopy.length) return tiles;
      tiles.push(...tilesOfReview(ofCopy, { type, copy, key: dayKey(day, copy), ddid: '' }));
    }
  });
}
