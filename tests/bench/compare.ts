export const median = (numbers: number[]): number => numbers.toSorted((a, b) => a - b)[numbers.length >> 1] ?? 0;

/** Each function returns how many milliseconds it took. */
type Timers<Name extends string> = Record<Name, () => Promise<number>>;

/** Returns the median of each timer. They take turns, so that other work on the machine slows down all of them. */
export async function compare<Name extends string>(
  rounds: number,
  timers: Timers<Name>,
): Promise<Record<Name, number>> {
  const names = Object.keys(timers) as Name[];
  const times = names.map((): number[] => []);
  for (let round = 0; round < rounds; round++) {
    for (const [index, name] of names.entries()) times[index]?.push(await timers[name]());
  }
  return Object.fromEntries(names.map((name, index) => [name, median(times[index] ?? [])])) as Record<Name, number>;
}
