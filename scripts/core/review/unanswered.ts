import type { Rating } from '#database/rows';
import { rating } from '#records/reviews/rating';
import { getType } from './answerKinds';
import { codeOf } from './question';

/*
 * What counts as unanswered depends on who asks. The office relies on the spellings: a question of the kind "Signature"
 * may be left out, one of the kind "s" may not.
 */

const OPTIONAL = ['Y', 'HEADING', 'SIGNATURE', 'EDITOR', 'COMMENTS', 'TOTAL'];

/** Keeps the review from being complete. */
export const holdsReview = (row: Rating): boolean => !row.raanswer && !OPTIONAL.includes(codeOf(row).cex.toUpperCase());

/** Stays among the unanswered questions. A tick beside a comment is no answer to a question that needs one. */
export const wantsAttention = (row: Rating): boolean =>
  (!row.raanswer && row.raticked !== 'Y') || holdsReview(row) || !rating.testConditional(row);

/** Keeps the messages that other answers have set off from going. */
export function holdsMessages(row: Rating): boolean {
  const { ccode, cex } = codeOf(row);
  return !!ccode && !row.raanswer && ['combo', 'textbox'].includes(getType(cex));
}

/** Keeps a button among the questions from acting. */
export const holdsButton = (row: Rating): boolean =>
  !row.raanswer && !['Y', 'Heading', 'Button'].includes(row.raparent);

/** Marks the review's tile "Incomplete". */
export function marksTile(row: Rating): boolean {
  const kind = codeOf(row).cex.toUpperCase();
  return !row.raanswer && !!kind && rating.testAnswerable(row) && !(kind === 'EDITOR' && row.raticked === 'Y');
}
