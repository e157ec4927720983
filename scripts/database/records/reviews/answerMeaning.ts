/** What a kind of answer means, whoever asks. */
interface AnswerMeaning {
  /** False for what stands among the questions without being one. */
  isQuestion: boolean;
  /** Left empty, it keeps no review from being complete. */
  isOptional: boolean;
  /** Left empty, it holds back the messages that other answers have set off. */
  shouldHoldMessages: boolean;
}

const question: AnswerMeaning = { isQuestion: true, isOptional: false, shouldHoldMessages: false };
const text: AnswerMeaning = { isQuestion: false, isOptional: true, shouldHoldMessages: false };
const optional: AnswerMeaning = { ...question, isOptional: true };
const choice: AnswerMeaning = { ...question, shouldHoldMessages: true };

/**
 * By the office's word for the kind, in capitals; one that is not here is a question like any other. The office relies
 * on the spellings: a "Signature" may be left out, an "S" may not.
 */
const meanings = new Map<string, AnswerMeaning>([
  ['Y', text],
  ['HEADING', text],
  ['C', text],
  ['COMMENTS', text],
  ['D', text],
  ['TOTAL', text],
  ['SIGNATURE', optional],
  ['EDITOR', optional],
  ['', choice],
  ['COMBO', choice],
  ['B', choice],
  ['TEXTBOX', choice],
]);

export const answerMeaningOf = (word: string): AnswerMeaning => meanings.get(word.toUpperCase()) ?? question;
