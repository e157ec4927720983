import type { Rating } from '#database/rows';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { questionCodeOf } from './question';

/* What counts as unanswered depends on who asks. */

/** Has to be answered, and isn't. */
export const needsAnswer = (row: Rating): boolean =>
  !row.raanswer && !answerMeaningOf(questionCodeOf(row).cex).isOptional;

/** Stays among the unanswered questions. A tick beside a comment is no answer to a question that needs one. */
export const isUnanswered = (row: Rating): boolean =>
  (!row.raanswer && row.raticked !== 'Y') || needsAnswer(row) || !rating.testConditional(row);

/** Keeps the messages that other answers have set off from going. */
export function shouldDelayMessages(row: Rating): boolean {
  const { ccode, cex } = questionCodeOf(row);
  return !!ccode && !row.raanswer && answerMeaningOf(cex).shouldHoldMessages;
}

/** Keeps a button among the questions from acting. */
export const shouldBlockButton = (row: Rating): boolean =>
  !row.raanswer && answerMeaningOf(row.raparent).isQuestion && row.raparent !== 'Button';

/** Marks the review's tile "Incomplete". */
export function shouldMarkTile(row: Rating): boolean {
  const { ccode, cex } = questionCodeOf(row);
  const kind = cex.toUpperCase();
  return (
    !row.raanswer && !!ccode && !!kind && rating.testAnswerable(row) && !(kind === 'EDITOR' && row.raticked === 'Y')
  );
}
