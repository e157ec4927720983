/** What a kind of answer means for a review. */
interface AnswerMeaning {
  /** False for headings, texts and totals, which are listed between the questions. */
  isQuestion: boolean;
  /** Whether the review is complete without this answer. */
  isOptional: boolean;
  /** Whether the messages of a review are not sent before this question is answered. */
  shouldHoldMessages: boolean;
}

const question: AnswerMeaning = { isQuestion: true, isOptional: false, shouldHoldMessages: false };
const notAQuestion: AnswerMeaning = { isQuestion: false, isOptional: true, shouldHoldMessages: false };
const optionalQuestion: AnswerMeaning = { ...question, isOptional: true };
const questionBeforeMessages: AnswerMeaning = { ...question, shouldHoldMessages: true };

/**
 * For each kind of answer in a review, whether it is a question, whether it is optional, and whether the messages of
 * the review are only sent after it (`questionBeforeMessages`). The kinds have the names that the office uses, in
 * capitals. All other kinds are ordinary questions.
 *
 * Some kinds look the same to the user, but differ here. For example, both "SIGNATURE" and "S" ask for a signature, but
 * only "SIGNATURE" is optional.
 */
const meanings = new Map<string, AnswerMeaning>([
  ['Y', notAQuestion],
  ['HEADING', notAQuestion],
  ['C', notAQuestion],
  ['COMMENTS', notAQuestion],
  ['D', notAQuestion],
  ['TOTAL', notAQuestion],
  ['SIGNATURE', optionalQuestion],
  ['EDITOR', optionalQuestion],
  ['', questionBeforeMessages],
  ['COMBO', questionBeforeMessages],
  ['B', questionBeforeMessages],
  ['TEXTBOX', questionBeforeMessages],
]);

/** Returns what a kind of answer means for a review. The kind is stored in the column `cex` of the question. */
export const answerMeaningOf = (kind: string): AnswerMeaning => meanings.get(kind.toUpperCase()) ?? question;
