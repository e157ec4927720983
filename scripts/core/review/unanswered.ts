import type { StoredAnswer } from '#database/rows';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { isTextOnly, type Question, questionCodeOf } from './question';

/* Whether a question counts as unanswered depends on what this is needed for, so there are several functions. */

/** Whether the review is incomplete because this question has no answer. */
export function needsAnswer(row: StoredAnswer): boolean {
  if (row.raanswer) return false;
  const { cex: kind } = questionCodeOf(row);
  return !answerMeaningOf(kind).isOptional;
}

/** Whether the question still shows if the user hides the answered ones. */
export function isUnanswered(row: StoredAnswer): boolean {
  const { raanswer: answer, raticked } = row;
  const isTicked = raticked === 'Y';
  const isCommentMissing = () => !rating.testConditional(row);
  return (!answer && !isTicked) || needsAnswer(row) || isCommentMissing();
}

/** Headings and other texts are never open. */
export const isOpen = (question: Question): boolean => !isTextOnly(question) && isUnanswered(question.row.value);

/** Whether the messages about other answers of the review are delayed until this question is answered. */
export function shouldDelayMessages(row: StoredAnswer): boolean {
  const { ccode: questionCode, cex: kind } = questionCodeOf(row);
  return !!questionCode && !row.raanswer && answerMeaningOf(kind).shouldHoldMessages;
}

/** Whether a button among the questions can't be used before this question is answered. */
export function shouldBlockButton({ raanswer: answer, raparent: kind }: StoredAnswer): boolean {
  return !answer && answerMeaningOf(kind).isQuestion && kind !== 'Button';
}

/** Whether the tile of the review shows "Incomplete" because of this question. */
export function shouldShowAsIncomplete(row: StoredAnswer): boolean {
  const { ccode: questionCode, cex } = questionCodeOf(row);
  const kind = cex.toUpperCase();
  const isConfirmedEmptyText = kind === 'EDITOR' && row.raticked === 'Y';
  return !row.raanswer && !!questionCode && !!kind && rating.testAnswerable(row) && !isConfirmedEmptyText;
}
