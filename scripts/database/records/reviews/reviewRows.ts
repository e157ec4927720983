import type { ReferenceData, StoredAnswer } from '#database/rows';
import { createQueue } from '#values/queue';
import { keyOrBlank } from '#values/varcheck';
import { type QuestionsRequest, rating } from './rating';

/** An empty `ddid` or `riid` only matches reviews without one. An empty `inid` matches all. */
export interface ReviewKey {
  type: string;
  /** A job number or a day. It is empty for a review that belongs only to a diary entry. */
  jobOrDay: string;
  ddid?: string;
  riid?: string;
  /** The vehicle or warehouse object. */
  inid?: string;
}

/** Without this queue, a review that is opened twice would be created twice, or be read while it is deleted. */
export const enqueueReviewWork = createQueue();

export const reviewKeyOf = ({ ratype, rpidnumber, ddid, riid, inid }: StoredAnswer): ReviewKey => ({
  type: ratype,
  jobOrDay: rpidnumber,
  ddid,
  riid,
  inid,
});

const positionOf = ({ rasort: position }: StoredAnswer): number => Number.parseInt(position, 10) || 0;

const compareByPosition = (a: StoredAnswer, b: StoredAnswer): number =>
  positionOf(a) - positionOf(b) || a.radesc.localeCompare(b.radesc);

/** Returns the questions in the order in which they are asked. */
export async function readReviewRows(review: ReviewKey): Promise<StoredAnswer[]> {
  const { type, jobOrDay, ddid: diaryEntryId, riid: itemId, inid: objectId } = review;
  const rows = await rating.get([
    { name: 'ratype', op: 'key', val: type },
    jobOrDay ? { name: 'rpidnumber', op: 'key', val: jobOrDay } : { name: 'ddid', op: 'key', val: diaryEntryId },
  ]);
  const isOfReview = (row: StoredAnswer) =>
    keyOrBlank(row.ddid) === keyOrBlank(diaryEntryId) &&
    keyOrBlank(row.riid) === keyOrBlank(itemId) &&
    (!objectId || row.inid === objectId);
  return rows.filter(isOfReview).sort(compareByPosition);
}

export const createReviewRequest = (
  { jobOrDay, ddid, riid, inid }: ReviewKey,
  otherValues?: QuestionsRequest,
): QuestionsRequest => ({
  inid,
  ...otherValues,
  rpidnumber: jobOrDay,
  ddid,
  riid,
});

/**
 * A follow-up question is only asked after certain answers: "What is damaged?" after "Yes" to "Any damage?". If a
 * follow-up question is removed, its own follow-up questions are removed as well.
 */
function findFollowUpChanges(
  answeredRow: StoredAnswer,
  rows: readonly StoredAnswer[],
  followUpQuestions: readonly ReferenceData[],
) {
  const { raanswer: answer, racode: answeredCode } = answeredRow;
  const followUpsOf = (questionCode: string) =>
    followUpQuestions.filter(({ ccondparent: parentCode }) => parentCode === questionCode);
  const isAsked = ({ ccondanswers: requiredAnswers }: ReferenceData) => requiredAnswers.split(',').includes(answer);
  const followUps = followUpsOf(answeredCode);
  const removedCodes = new Set(followUps.filter((question) => !isAsked(question)).map(({ ccode }) => ccode));
  // This loop also visits the codes that are added to the set while it runs.
  for (const removedCode of removedCodes) for (const { ccode } of followUpsOf(removedCode)) removedCodes.add(ccode);
  const isInReview = ({ ccode }: ReferenceData) => rows.some(({ racode }) => racode === ccode);
  return {
    addedQuestions: followUps.filter((question) => isAsked(question) && !isInReview(question)),
    removedRows: rows.filter((row) => removedCodes.has(row.racode) && row.tableID !== answeredRow.tableID),
  };
}

/** Returns whether the review has changed. `followUpQuestions` are all that the office has defined. */
export async function updateFollowUps(
  review: ReviewKey,
  answeredRow: StoredAnswer,
  followUpQuestions: readonly ReferenceData[],
  valuesOfNewQuestions: QuestionsRequest,
): Promise<boolean> {
  const rows = await readReviewRows(review);
  const { addedQuestions, removedRows } = findFollowUpChanges(answeredRow, rows, followUpQuestions);
  await Promise.all(removedRows.map(({ tableID }) => rating.del(tableID)));
  // The last argument (`force`) allows follow-up questions.
  if (addedQuestions.length)
    await rating.add(answeredRow.ratype, createReviewRequest(review, valuesOfNewQuestions), addedQuestions, true);
  return addedQuestions.length + removedRows.length > 0;
}
