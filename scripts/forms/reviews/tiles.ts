import { copyOf, dayKey } from '#core/review/dayKey';
import { idOf } from '#core/review/reviewRows';
import { marksTile } from '#core/review/unanswered';
import type { Rating } from '#database/rows';
import type { CodeRow } from '#session/rows';

export interface Tile {
  type: CodeRow;
  /** Which of the day's copies; 0 for the first, and for a job's review. */
  copy: number;
  /** For a day's review. */
  key?: string;
  riid?: string;
  isIncomplete: boolean;
  /** The diary entries that it was filled in for; an empty one stands for the job or the day as a whole. */
  entries: string[];
}

/** A review about items has a tile for each of them, and none of its own. */
function tilesOfReview(rows: readonly Rating[], tile: Pick<Tile, 'type' | 'copy' | 'key'>): Tile[] {
  const items = [...new Set(rows.flatMap(({ riid }) => idOf(riid) || []))];
  const whole = {
    ...tile,
    isIncomplete: rows.some(marksTile),
    entries: [...new Set(rows.map(({ ddid }) => idOf(ddid)))],
  };
  if (!items.length) return rows.length ? [whole] : [];
  items.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  return items.map((riid) => ({ ...whole, riid }));
}

/** The reviews among a job's rows; with `day`, that day's reviews and their copies up to the first that is missing. */
export function tilesOf(rows: readonly Rating[], types: readonly CodeRow[], day?: string): Tile[] {
  return types.flatMap((type) => {
    const own = rows.filter(({ ratype }) => ratype && ratype === type.ccode);
    if (!day) return tilesOfReview(own, { type, copy: 0 });
    const tiles: Tile[] = [];
    for (let copy = 0; ; copy++) {
      const ofCopy = own.filter(({ rpidnumber }) => copyOf(rpidnumber) === copy);
      if (!ofCopy.length) return tiles;
      tiles.push(...tilesOfReview(ofCopy, { type, copy, key: dayKey(day, copy) }));
    }
  });
}
