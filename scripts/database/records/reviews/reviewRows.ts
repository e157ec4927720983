import type { Code, Rating } from '#database/rows';
import { createQueue } from '#values/queue';
import { keyOrBlank } from '#values/varcheck';
import { type RatingRequest, rating } from './rating';

/** Which review: every part must match, an empty one too. */
export interface ReviewKey {
  type: string;
  /** A job's number or a day key; empty for a review that belongs to a diary entry alone. */
  key: string;
  ddid?: string;
  riid?: string;
  /** A warehouse object. */
  inid?: string;
}

/** One for all: two openings of the same review must not both create it, nor one read what is being deleted. */
export const enqueueReviewWork = createQueue();

/** The review that a row belongs to. */
export const reviewKeyOf = ({ ratype, rpidnumber, ddid, riid, inid }: Rating): ReviewKey => ({
  type: ratype,
  key: rpidnumber,
  ddid,
  riid,
  inid,
});

const sortOf = ({ rasort }: Rating): number => Number.parseInt(rasort, 10) || 0;

const byPlace = (a: Rating, b: Rating): number => sortOf(a) - sortOf(b) || a.radesc.localeCompare(b.radesc);

/** The rows of one review and of no other, in their order. */
export async function readReviewRows({ type, key, ddid, riid, inid }: ReviewKey): Promise<Rating[]> {
  const rows = await rating.get([
    { name: 'ratype', op: 'key', val: type },
    key ? { name: 'rpidnumber', op: 'key', val: key } : { name: 'ddid', op: 'key', val: ddid },
  ]);
  return rows
    .filter(
      (row) =>
        keyOrBlank(row.ddid) === keyOrBlank(ddid) &&
        keyOrBlank(row.riid) === keyOrBlank(riid) &&
        (!inid || row.inid === inid),
    )
    .sort(byPlace);
}

/** What new rows of a review carry. */
export const createReviewRequest = ({ key, ddid, riid, inid }: ReviewKey, more?: RatingRequest): RatingRequest => ({
  inid,
  ...more,
  rpidnumber: key,
  ddid,
  riid,
});

/** The conditional questions that an answer brings in, and the rows that it takes away with all that hang on them. */
function conditionalChanges(parent: Rating, rows: readonly Rating[], conditionals: readonly Code[]) {
  const childrenOf = (racode: string) => conditionals.filter(({ ccondparent }) => ccondparent === racode);
  const isAsked = ({ ccondanswers }: Code) => ccondanswers.split(',').includes(parent.raanswer);
  const children = childrenOf(parent.racode);
  const gone = new Set(children.filter((child) => !isAsked(child)).map(({ ccode }) => ccode));
  // A set's loop also visits what is added during it.
  for (const racode of gone) for (const { ccode } of childrenOf(racode)) gone.add(ccode);
  return {
    add: children.filter((child) => isAsked(child) && !rows.some(({ racode }) => racode === child.ccode)),
    remove: rows.filter((row) => gone.has(row.racode) && row.tableID !== parent.tableID),
  };
}

/** Brings in the questions that follow from this answer, and takes away those that don't; answers whether there were any. */
export async function updateFollowUps(
  review: ReviewKey,
  parent: Rating,
  conditionals: readonly Code[],
  request: RatingRequest,
): Promise<boolean> {
  const { add, remove } = conditionalChanges(parent, await readReviewRows(review), conditionals);
  await Promise.all(remove.map(({ tableID }) => rating.del(tableID)));
  if (add.length) await rating.add(parent.ratype, createReviewRequest(review, request), add, true);
  return add.length + remove.length > 0;
}
