import type { Rating } from '#database/rows';
import { meaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { codeOf } from './question';

/* What counts as unanswered depends on who asks. */

/** Has to be answered, and isn't. */
export const lacksAnswer = (row: Rating): boolean => !row.raanswer && !meaningOf(codeOf(row).cex).isOptional;

/** Stays among the unanswered questions. A tick beside a comment is no answer to a question that needs one. */
export const wantsAttention = (row: Rating): boolean =>
  (!row.raanswer && row.raticked !== 'Y') || lacksAnswer(row) || !rating.testConditional(row);

/** Keeps the messages that other answers have set off from going. */
export function holdsMessages(row: Rating): boolean {
  const { ccode, cex } = codeOf(row);
  return !!ccode && !row.raanswer && meaningOf(cex).holdsMessages;
}

/** Keeps a button among the questions from acting. */
export const holdsButton = (row: Rating): boolean =>
  !row.raanswer && meaningOf(row.raparent).asks && row.raparent !== 'Button';

/** Marks the review's tile "Incomplete". */
export function marksTile(row: Rating): boolean {
  const { ccode, cex } = codeOf(row);
  const kind = cex.toUpperCase();
  return (
    !row.raanswer && !!ccode && !!kind && rating.testAnswerable(row) && !(kind === 'EDITOR' && row.raticked === 'Y')
  );
}
