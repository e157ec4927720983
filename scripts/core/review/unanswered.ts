import type { Rating } from '#database/rows';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { questionCodeOf } from './question';

/* Whether a question counts as unanswered depends on what this is needed for, so there are several functions. */

/** Whether the review is incomplete without this answer. */
export const needsAnswer = (row: Rating): boolean =>
  !row.raanswer && !answerMeaningOf(questionCodeOf(row).cex).isOptional;

/**
 * Whether the question still shows if the user hides the answered ones. For a question that needs no answer, it is
 * enough that the user has ticked it. An answer that needs a comment counts only with the comment.
 */
export const isUnanswered = (row: Rating): boolean =>
  (!row.raanswer && row.raticked !== 'Y') || needsAnswer(row) || !rating.testConditional(row);

/** Whether the messages about other answers have to wait for this answer. */
export function shouldDelayMessages(row: Rating): boolean {
  const { ccode, cex } = questionCodeOf(row);
  return !!ccode && !row.raanswer && answerMeaningOf(cex).shouldHoldMessages;
}

/** Whether a button among the questions can't be used before this question is answered. */
export const shouldBlockButton = (row: Rating): boolean =>
  !row.raanswer && answerMeaningOf(row.raparent).isQuestion && row.raparent !== 'Button';

/** Whether the tile of the review shows "Incomplete" because of this question. */
export function shouldShowAsIncomplete(row: Rating): boolean {
  const { ccode, cex } = questionCodeOf(row);
  const kind = cex.toUpperCase();
  const isConfirmedEmptyText = kind === 'EDITOR' && row.raticked === 'Y';
  return !row.raanswer && !!ccode && !!kind && rating.testAnswerable(row) && !isConfirmedEmptyText;
}
