import { isTextOnly, type Question } from '#core/review/question';

const isHeading = (question?: Question): boolean => question?.kind === 'heading';

export const removeEmptyHeadings = (questions: readonly Question[]): Question[] =>
  questions.filter((question, index) => {
    const nextPart = questions[index + 1];
    const isFollowedByContent = !!nextPart && !isHeading(nextPart);
    return !isHeading(question) || isFollowedByContent;
  });

/**
 * Each step has a single question with the headings and notes above the question. Texts after the last question belong
 * to the last step.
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
