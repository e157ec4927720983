/** A column, or the way to a value that no column holds. */
export type ColumnOrGetter<T> = (keyof T & string) | ((row: T) => string | number);

export interface SortKey<T> {
  by: ColumnOrGetter<T>;
  /** Otherwise as texts, as a reader expects them, whatever their case. */
  as?: 'number';
  descending?: boolean;
}

export type Comparator<T> = (a: T, b: T) => number;

const collator = new Intl.Collator();

const cellOf = <T>(row: T, by: ColumnOrGetter<T>) => (typeof by === 'function' ? by(row) : row[by]);

export const readColumn = <T>(row: T, by: ColumnOrGetter<T>): string => String(cellOf(row, by) ?? '');

function compareBy<T>({ by, as, descending }: SortKey<T>): Comparator<T> {
  const way = descending ? -1 : 1;
  const number = (row: T) => Number(cellOf(row, by)) || 0;
  if (as === 'number') return (a, b) => way * (number(a) - number(b));
  return (a, b) => {
    const [first, second] = [readColumn(a, by), readColumn(b, by)];
    // Within a group all are alike, and the collator is what takes the time.
    return first === second ? 0 : way * collator.compare(first, second);
  };
}

export function comparatorFor<T>(keys: readonly SortKey<T>[]): Comparator<T> {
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
export function insertionIndex<T>(sorted: readonly T[], row: T, compare: Comparator<T>): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(sorted[middle] as T, row) <= 0) low = middle + 1;
    else high = middle;
  }
  return low;
}
