import { createDice, type Dice } from '../simulation';

/** Each tells in a few words what was done, and nothing where there was nothing to do. */
export type RandomActions = Record<string, (dice: Dice) => Promise<string | undefined>>;

export interface Game {
  begin(): Promise<unknown>;
  /** By who does it. */
  actions: Record<string, RandomActions>;
  /** What must hold then, whatever was done. */
  end(): Promise<unknown>;
}

/** With dice of its own, a deed goes on as it did, whatever is left out before it. */
interface Step {
  who: string;
  deed: string;
  seed: number;
}

interface Outcome {
  told: readonly string[];
  error?: Error;
}

async function play({ begin, actions, end }: Game, steps: readonly Step[]): Promise<Outcome> {
  const told: string[] = [];
  try {
    await begin();
    for (const { who, deed, seed } of steps) {
      const at = told.push(`${who} … (${deed})`);
      const words = await actions[who]![deed]!(createDice(seed));
      told.splice(at - 1, 1, ...(words ? [`${who} ${words}`] : []));
    }
    await end();
    return { told };
  } catch (error) {
    return { told, error: error as Error };
  }
}

/** Leaves out half of the steps, then less and less, as long as it fails without them. */
async function shortest(game: Game, all: readonly Step[], first: Outcome): Promise<Outcome> {
  let [steps, outcome] = [all, first];
  for (let size = Math.ceil(all.length / 2); size > 0; size = Math.floor(size / 2)) {
    for (let end = steps.length; end > 0; end -= size) {
      const fewer = steps.toSpliced(Math.max(0, end - size), Math.min(size, end));
      const tried = await play(game, fewer);
      if (tried.error) [steps, outcome] = [fewer, tried];
    }
  }
  return outcome;
}

/** Plays what this seed throws. Where it fails, the shortest story that does so is told. */
export async function runRandomTest(game: Game, seed: number, length: number): Promise<void> {
  const dice = createDice(seed);
  const all = Object.entries(game.actions).flatMap(([who, deeds]) => Object.keys(deeds).map((deed) => ({ who, deed })));
  const steps = Array.from({ length }, () => ({ ...all[dice(all.length)]!, seed: dice(1_000_000) }));
  const outcome = await play(game, steps);
  if (!outcome.error) return;
  const { told, error = outcome.error } = await shortest(game, steps, outcome);
  error.message = [...told, '', error.message].join('\n');
  throw error;
}
