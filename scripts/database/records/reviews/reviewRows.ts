import type { Code, Rating } from '#database/rows';
import { createQueue } from '#values/queue';
import { keyOrBlank } from '#values/varcheck';
import { type RatingRequest, rating } from './rating';

/** Identifies a review. All parts must match, even if they are empty. */
export interface ReviewKey {
  type: string;
  /** A job number or a day. It is empty for a review that belongs only to a diary entry. */
  jobOrDay: string;
  ddid?: string;
  riid?: string;
  /** The id of a warehouse object. */
  inid?: string;
}

/**
 * Runs work on reviews one after the other. Otherwise a review that is opened twice would be created twice, or be read
 * while it is deleted.
 */
export const enqueueReviewWork = createQueue();

/** Returns the key of the review to which a row belongs. */
export const reviewKeyOf = ({ ratype, rpidnumber, ddid, riid, inid }: Rating): ReviewKey => ({
  type: ratype,
  jobOrDay: rpidnumber,
  ddid,
  riid,
  inid,
});

const positionOf = ({ rasort }: Rating): number => Number.parseInt(rasort, 10) || 0;

const compareByPosition = (a: Rating, b: Rating): number =>
  positionOf(a) - positionOf(b) || a.radesc.localeCompare(b.radesc);

/** Returns the questions of a review with their answers, in their order. */
export async function readReviewRows({ type, jobOrDay, ddid, riid, inid }: ReviewKey): Promise<Rating[]> {
  const rows = await rating.get([
    { name: 'ratype', op: 'key', val: type },
    jobOrDay ? { name: 'rpidnumber', op: 'key', val: jobOrDay } : { name: 'ddid', op: 'key', val: ddid },
  ]);
  return rows
    .filter(
      (row) =>
        keyOrBlank(row.ddid) === keyOrBlank(ddid) &&
        keyOrBlank(row.riid) === keyOrBlank(riid) &&
        (!inid || row.inid === inid),
    )
    .sort(compareByPosition);
}

/** Returns the request with which questions are added to this review. */
export const createReviewRequest = (
  { jobOrDay, ddid, riid, inid }: ReviewKey,
  otherValues?: RatingRequest,
): RatingRequest => ({
  inid,
  ...otherValues,
  rpidnumber: jobOrDay,
  ddid,
  riid,
});

/**
 * Returns which follow-up questions have to be added or removed after a question was answered. If a follow-up question
 * is removed, its own follow-up questions are removed, too.
 */
function findFollowUpChanges(answeredRow: Rating, rows: readonly Rating[], followUpQuestions: readonly Code[]) {
  const followUpsOf = (questionCode: string) =>
    followUpQuestions.filter(({ ccondparent }) => ccondparent === questionCode);
  const isAsked = ({ ccondanswers: answers }: Code) => answers.split(',').includes(answeredRow.raanswer);
  const followUps = followUpsOf(answeredRow.racode);
  const removedCodes = new Set(followUps.filter((question) => !isAsked(question)).map(({ ccode }) => ccode));
  // This loop also visits the codes that are added to the set while it runs.
  for (const removedCode of removedCodes) for (const { ccode } of followUpsOf(removedCode)) removedCodes.add(ccode);
  const isInReview = ({ ccode }: Code) => rows.some(({ racode }) => racode === ccode);
  return {
    addedQuestions: followUps.filter((question) => isAsked(question) && !isInReview(question)),
    removedRows: rows.filter((row) => removedCodes.has(row.racode) && row.tableID !== answeredRow.tableID),
  };
}

/**
 * Adds the follow-up questions that depend on an answer, and removes those that are no longer asked. Returns whether
 * the review has changed.
 */
export async function updateFollowUps(
  review: ReviewKey,
  answeredRow: Rating,
  followUpQuestions: readonly Code[],
  request: RatingRequest,
): Promise<boolean> {
  const rows = await readReviewRows(review);
  const { addedQuestions, removedRows } = findFollowUpChanges(answeredRow, rows, followUpQuestions);
  await Promise.all(removedRows.map(({ tableID }) => rating.del(tableID)));
  if (addedQuestions.length)
    await rating.add(answeredRow.ratype, createReviewRequest(review, request), addedQuestions, true);
  return addedQuestions.length + removedRows.length > 0;
}
