/** Returns a random whole number from 0 to `sides - 1`. */
export type Dice = (sides: number) => number;

export function createDice(seed: number): Dice {
  let state = seed * 7919 + 1;
  return (sides) => {
    state = (state * 48271) % 2147483647;
    return (state >> 8) % sides;
  };
}

export const pickRandom = <T>(dice: Dice, list: readonly T[]): T | undefined => list[dice(list.length)];
