/** A column, or the way to a value that no column holds. */
export type Reading<T> = (keyof T & string) | ((row: T) => string | number);

export interface SortKey<T> {
  by: Reading<T>;
  /** Texts compare as a reader expects, whatever their case. */
  as?: 'text' | 'number';
  descending?: boolean;
}

export type Compare<T> = (a: T, b: T) => number;

const collator = new Intl.Collator();

export const read = <T>(row: T, by: Reading<T>): string => String((typeof by === 'function' ? by(row) : row[by]) ?? '');

function compareBy<T>({ by, as, descending }: SortKey<T>): Compare<T> {
  const way = descending ? -1 : 1;
  return as === 'number'
    ? (a, b) => way * ((Number(read(a, by)) || 0) - (Number(read(b, by)) || 0))
    : (a, b) => way * collator.compare(read(a, by), read(b, by));
}

export function compareAll<T>(keys: readonly SortKey<T>[]): Compare<T> {
  const comparers = keys.map(compareBy);
  return (a, b) => {
    for (const compare of comparers) {
      const order = compare(a, b);
      if (order) return order;
    }
    return 0;
  };
}

/** Where a row belongs among sorted ones: behind its equals. */
export function placeOf<T>(sorted: readonly T[], row: T, compare: Compare<T>): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(sorted[middle] as T, row) <= 0) low = middle + 1;
    else high = middle;
  }
  return low;
}
