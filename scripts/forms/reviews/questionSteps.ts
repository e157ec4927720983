import { isTextOnly, type Question } from '#core/review/question';

const isHeading = (question?: Question): boolean => question?.kind === 'heading';

/** A heading with nothing beneath it is left out. */
export const removeEmptyHeadings = (questions: readonly Question[]): Question[] =>
  questions.filter((question, place) => {
    const next = questions[place + 1];
    return !isHeading(question) || (!!next && !isHeading(next));
  });

/** One question to a step, with the headings and notes that lead to it; those at the end stand under the last. */
export function splitIntoSteps(questions: readonly Question[]): Question[][] {
  const steps: Question[][] = [];
  let lead: Question[] = [];
  for (const question of questions) {
    lead.push(question);
    if (isTextOnly(question)) continue;
    steps.push(lead);
    lead = [];
  }
  if (lead.length) steps.push([...(steps.pop() ?? []), ...lead]);
  return steps;
}
