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
 * The kinds have the names that the office uses, in capitals. All others are ordinary questions, even if they look the
 * same to the user: "S" also asks for a signature, but isn't optional.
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

/** The kind is in the column `cex` of a question, and in `raparent` of its answer. */
export const answerMeaningOf = (kind: string): AnswerMeaning => meanings.get(kind.toUpperCase()) ?? question;
