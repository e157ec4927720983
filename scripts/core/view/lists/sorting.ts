export type ColumnOrGetter<T> = (keyof T & string) | ((row: T) => string | number);

export interface SortKey<T> {
  by: ColumnOrGetter<T>;
  /** Sorts by the size of the numbers. By default, values are sorted alphabetically, whatever their case. */
  as?: 'number';
  descending?: boolean;
}

export type Comparator<T> = (a: T, b: T) => number;

const collator = new Intl.Collator();

const getValue = <T>(row: T, column: ColumnOrGetter<T>) => (typeof column === 'function' ? column(row) : row[column]);

export const getValueText = <T>(row: T, column: ColumnOrGetter<T>): string => String(getValue(row, column) ?? '');

function createComparator<T>({ by: column, as, descending }: SortKey<T>): Comparator<T> {
  const direction = descending ? -1 : 1;
  const numberOf = (row: T) => Number(getValue(row, column)) || 0;
  if (as === 'number') return (a, b) => direction * (numberOf(a) - numberOf(b));
  return (a, b) => {
    const [textA, textB] = [getValueText(a, column), getValueText(b, column)];
    // The collator is slow, and all rows of a group have the same text in the group's column.
    return textA === textB ? 0 : direction * collator.compare(textA, textB);
  };
}

export function comparatorFor<T>(keys: readonly SortKey<T>[]): Comparator<T> {
  const comparators = keys.map(createComparator);
  return (a, b) => {
    for (const compare of comparators) {
      const order = compare(a, b);
      if (order) return order;
    }
    return 0;
  };
}

/** The row comes after the rows that are equal to it. */
export function insertionIndex<T>(sortedRows: readonly T[], row: T, compare: Comparator<T>): number {
  let [low, high] = [0, sortedRows.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(sortedRows[middle] as T, row) <= 0) low = middle + 1;
    else high = middle;
  }
  return low;
}
