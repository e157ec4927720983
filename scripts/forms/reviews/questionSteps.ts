import { isTextOnly, type Question } from '#core/review/question';

const isHeading = (question?: Question): boolean => question?.kind === 'heading';

/** Removes headings without a question below. They remain if the answered questions of a review are hidden. */
export const removeEmptyHeadings = (questions: readonly Question[]): Question[] =>
  questions.filter((question, index) => {
    const next = questions[index + 1];
    return !isHeading(question) || (!!next && !isHeading(next));
  });

/**
 * Splits a review into steps, for the dialog that shows one question at a time. Each step has a single question, with
 * the headings and notes above it. Texts after the last question belong to the last step.
 */
export function splitIntoSteps(questions: readonly Question[]): Question[][] {
  const steps: Question[][] = [];
  let currentStep: Question[] = [];
  for (const question of questions) {
    currentStep.push(question);
    if (isTextOnly(question)) continue;
    steps.push(currentStep);
    currentStep = [];
  }
  if (currentStep.length) steps.push([...(steps.pop() ?? []), ...currentStep]);
  return steps;
}
