export const median = (times: number[]): number => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;

type Ways<K extends string> = Record<K, () => Promise<number>>;

/** Goes all ways in turn: whatever else the machine does then slows down each of them. Answers the median of each. */
export async function compare<K extends string>(rounds: number, ways: Ways<K>): Promise<Record<K, number>> {
  const names = Object.keys(ways) as K[];
  const times = names.map((): number[] => []);
  for (let round = 0; round < rounds; round++) {
    for (const [place, name] of names.entries()) times[place]?.push(await ways[name]());
  }
  return Object.fromEntries(names.map((name, place) => [name, median(times[place] ?? [])])) as Record<K, number>;
}
