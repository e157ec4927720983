import { createDice, type Dice } from '../dice';

/*
 * Runs tests that consist of random actions. If one fails, it is repeated with fewer and fewer actions, so that the
 * error message only lists those that are needed for the failure.
 *
 * Each seed leads to other actions. `SEEDS=100 SEED=17` runs each test 100 times, beginning with seed 17.
 */

const firstSeed = Number(process.env.SEED ?? 1);
export const seeds = Array.from({ length: Number(process.env.SEEDS ?? 2) }, (_, index) => firstSeed + index);

/** Each action returns what was done, such as "counts 2 more chairs", or undefined if there was nothing to do. */
export type RandomActions = Record<string, (dice: Dice) => Promise<string | undefined>>;

export interface RandomTest {
  /** Is called again for each repetition. */
  begin(): Promise<unknown>;
  /** By the name of the person. */
  actions: Record<string, RandomActions>;
  /** Checks what must be true, whatever was done. */
  end(): Promise<unknown>;
}

/** Each step has dice of its own, so that it does the same again if steps before it are left out. */
interface Step {
  person: string;
  action: string;
  seed: number;
}

interface Outcome {
  descriptions: readonly string[];
  error?: Error;
}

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

/** Leaves out half of the steps at once, then a quarter, and in the end single ones. */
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
