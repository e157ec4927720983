import { createDice, type Dice } from '../simulation';

/*
 * Runs tests that consist of random actions. If one fails, it is repeated with fewer and fewer actions, so that the
 * error message only lists those that are needed for the failure.
 */

/**
 * Actions by their names. Each returns what was done, such as "counts 2 more chairs", for the error message. It returns
 * undefined if there was nothing to do.
 */
export type RandomActions = Record<string, (dice: Dice) => Promise<string | undefined>>;

export interface RandomTest {
  /** Prepares the test. It is called again for each repetition. */
  begin(): Promise<unknown>;
  /** The actions of each person, by the person's name. */
  actions: Record<string, RandomActions>;
  /** Checks what must be true in the end, whatever was done. */
  end(): Promise<unknown>;
}

/** An action that was drawn. It has dice of its own, so it does the same again if actions before it are left out. */
interface Step {
  person: string;
  action: string;
  seed: number;
}

interface Outcome {
  /** What was done, such as "JS counts 2 more chairs". */
  descriptions: readonly string[];
  error?: Error;
}

/** Does the steps one after the other, and checks the result. An error is returned with what was done until then. */
async function runSteps({ begin, actions, end }: RandomTest, steps: readonly Step[]): Promise<Outcome> {
  const descriptions: string[] = [];
  try {
    await begin();
    for (const { person, action, seed } of steps) {
      // If the action fails, the list ends with its name.
      const length = descriptions.push(`${person} … (${action})`);
      const description = await actions[person]![action]!(createDice(seed));
      descriptions.splice(length - 1, 1, ...(description ? [`${person} ${description}`] : []));
    }
    await end();
    return { descriptions };
  } catch (error) {
    return { descriptions, error: error as Error };
  }
}

/**
 * Repeats a failed test without some of its steps, and returns the shortest run that still fails. First it leaves out
 * half of the steps at once, then a quarter, and in the end single ones.
 */
async function findShortestFailure(
  test: RandomTest,
  allSteps: readonly Step[],
  firstOutcome: Outcome,
): Promise<Outcome> {
  let steps = allSteps;
  let outcome = firstOutcome;
  for (let size = Math.ceil(allSteps.length / 2); size > 0; size = Math.floor(size / 2)) {
    for (let end = steps.length; end > 0; end -= size) {
      const fewerSteps = steps.toSpliced(Math.max(0, end - size), Math.min(size, end));
      const newOutcome = await runSteps(test, fewerSteps);
      if (newOutcome.error) {
        steps = fewerSteps;
        outcome = newOutcome;
      }
    }
  }
  return outcome;
}

/**
 * Runs a test with random actions, as many as `length` says. The same seed leads to the same actions. If the test
 * fails, the error message begins with the fewest actions after which it still does.
 */
export async function runRandomTest(test: RandomTest, seed: number, length: number): Promise<void> {
  const dice = createDice(seed);
  const allActions = Object.entries(test.actions).flatMap(([person, actions]) =>
    Object.keys(actions).map((action) => ({ person, action })),
  );
  const steps = Array.from({ length }, () => ({ ...allActions[dice(allActions.length)]!, seed: dice(1_000_000) }));
  const outcome = await runSteps(test, steps);
  if (!outcome.error) return;
  const { descriptions, error = outcome.error } = await findShortestFailure(test, steps, outcome);
  error.message = [...descriptions, '', error.message].join('\n');
  throw error;
}
