import { shouldShowAsIncomplete } from '#core/review/unanswered';
import type { StoredAnswer } from '#database/rows';
import type { ReferenceRow } from '#session/rows';
import { groupBy } from '#values/lists';
import { copyNumberOf, dayKey } from '#values/time/dayKey';
import { keyOrBlank } from '#values/varcheck';

export interface ReviewTile {
  type: ReferenceRow;
  /** 0 for the first review of its type on a day, 1 if it was filled in once more, for example for another truck. */
  repetition: number;
  /** The `dayKey` of today's review. The reviews of a job have none. */
  key?: string;
  riid?: string;
  /** The diary entry for which the review was filled in. It is empty if the review is about the whole job or day. */
  ddid: string;
  isIncomplete: boolean;
}

function createTiles(
  answers: readonly StoredAnswer[],
  values: Omit<ReviewTile, 'riid' | 'isIncomplete'>,
): ReviewTile[] {
  const itemIds = [...new Set(answers.flatMap(({ riid: itemId }) => keyOrBlank(itemId) || []))];
  const tile = { ...values, isIncomplete: answers.some(shouldShowAsIncomplete) };
  if (!itemIds.length) return answers.length ? [tile] : [];
  itemIds.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  return itemIds.map((itemId) => ({ ...tile, riid: itemId }));
}

const createTilesOfJob = (type: ReferenceRow, answersOfType: readonly StoredAnswer[]): ReviewTile[] =>
  [...groupBy(answersOfType, ({ ddid: entryId }) => keyOrBlank(entryId))].flatMap(([entryId, answersOfEntry]) =>
    createTiles(answersOfEntry, { type, repetition: 0, ddid: entryId }),
  );

function createTilesOfDay(type: ReferenceRow, answersOfType: readonly StoredAnswer[], day: string): ReviewTile[] {
  const tiles: ReviewTile[] = [];
  for (let repetition = 0; ; repetition++) {
    const answersOfRepetition = answersOfType.filter(({ rpidnumber: key }) => copyNumberOf(key) === repetition);
    if (!answersOfRepetition.length) return tiles;
    tiles.push(...createTiles(answersOfRepetition, { type, repetition, key: dayKey(day, repetition), ddid: '' }));
  }
}

export const reviewTiles = (
  answers: readonly StoredAnswer[],
  types: readonly ReferenceRow[],
  day?: string,
): ReviewTile[] =>
  types.flatMap((type) => {
    const answersOfType = answers.filter(({ ratype }) => ratype && ratype === type.ccode);
    return day ? createTilesOfDay(type, answersOfType, day) : createTilesOfJob(type, answersOfType);
  });
