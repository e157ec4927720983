import type { Column, ConditionList, Expression, Operator, TableName } from '#database/database';
import { varcheck } from '#values/varcheck';

/*
 * A filter such as `{ rp: '1234', type: 'Furniture' }` selects the rows that are read from a table. They must match all
 * keys. A key with an empty value finds no rows, but an undefined one is ignored.
 */

export type FilterValue = string | number | boolean | null | undefined;

export type FilterValues = Readonly<Record<string, FilterValue>>;

/** A condition, or a group of conditions. */
export type Condition<T extends TableName> = ConditionList<T>[number];

/** What a key of a filter means. A column alone must be equal to the value. */
export type FilterRule<T extends TableName> =
  Column<T> | readonly [Operator, Expression<T>] | ((value: string, filter: FilterValues) => Condition<T> | undefined);

/** Both keys mean the job number. */
type JobKey<T extends TableName> = 'rpidnumber' extends Column<T> ? 'rp' | 'rpidnumber' : never;

/** `mid` is the server's key, and `tid` is the row ID. */
export type Filter<T extends TableName, K extends string = never> = {
  [P in K | JobKey<T> | 'mid' | 'tid' | 'start' | 'end']?: FilterValue;
} & {
  /** The column with the date for `start` and `end`. */
  dateField?: Column<T>;
  conditions?: ConditionList<T>;
  /** Returns only this number of rows, the newest first. */
  getLast?: number;
};

/** Leaves letters such as "ü" as they are, because SQLite's function `upper` does the same. */
export const toUpperAscii = (text: string): string => text.replace(/[a-z]+/g, (letters) => letters.toUpperCase());

/** For keys that only other rules or the sorting use. */
export const noCondition = () => undefined;

/** For values that only limit the rows if they aren't empty. */
export const omitBlank = <F extends object>(filter: F): Partial<F> =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => varcheck.isValid(value))) as Partial<F>;

export const createDateRule =
  <T extends TableName>(operator: 'gte' | 'lte', defaultColumn?: Column<T>): FilterRule<T> =>
  (day, { dateField }) => {
    const dateColumn = (dateField || defaultColumn) as Column<T> | undefined;
    if (!dateColumn)
      throw new Error('These rows have several days: say with "dateField" which one "start" and "end" mean.');
    return { name: dateColumn, op: operator, val: day };
  };

export function createCondition<T extends TableName>(
  rule: FilterRule<T>,
  value: FilterValue,
  filter: FilterValues,
): Condition<T> | undefined {
  if (rule === noCondition) return undefined;
  // Without a value, the operator "key" finds no rows.
  if (!varcheck.isValid(value)) return { name: 'tableID' as Column<T>, op: 'key' };
  if (typeof rule === 'function') return rule(String(value), filter);
  const [operator, column]: readonly [Operator, Expression<T>] = typeof rule === 'string' ? ['eq', rule] : rule;
  return { name: column, op: operator, val: value };
}

/**
 * All conditions must be true. But if a list only contains groups of conditions, the database combines them with OR. So
 * such a list also gets a single condition that is always true: every row has a row ID.
 */
export function combineConditions<T extends TableName>(
  conditions: readonly (Condition<T> | undefined)[],
): ConditionList<T> {
  const givenConditions = conditions.filter((condition) => condition !== undefined);
  const hasOnlyGroups = givenConditions.length > 1 && givenConditions.every(Array.isArray);
  return hasOnlyGroups ? [...givenConditions, { name: 'tableID' as Column<T>, op: 'neq' }] : givenConditions;
}
