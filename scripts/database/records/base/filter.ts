import type { Column, ConditionList, Expression, Operator, TableName } from '#database/database';
import { varcheck } from '#values/varcheck';

/*
 * A filter such as `{ rp: '1234', type: 'Furniture' }` says which rows of a table are read. Each table has rules that
 * turn the keys of its filter into conditions for the database.
 */

export type FilterValue = string | number | boolean | null | undefined;

/** A filter for any table. */
export type FilterValues = Readonly<Record<string, FilterValue>>;

/** A condition, or a group of conditions. */
export type Condition<T extends TableName> = ConditionList<T>[number];

/**
 * Says what a key of a filter means. The rule is one of
 * - a column, which must be equal to the value,
 * - an operator and a column, such as `['sw', 'rcdesc']` for "starts with",
 * - a function that returns the condition for a value.
 *
 * If a key is missing in a filter, its rule isn't used. If its value is empty, no rows are found.
 */
export type FilterRule<T extends TableName> =
  Column<T> | readonly [Operator, Expression<T>] | ((value: string, filter: FilterValues) => Condition<T> | undefined);

/** The keys for the job number. The app uses `rp`, and others may also use the name of the column. */
type JobKey<T extends TableName> = 'rpidnumber' extends Column<T> ? 'rp' | 'rpidnumber' : never;

/** Says which rows are read. They must match all keys. */
export type Filter<T extends TableName, K extends string = never> = {
  [P in K | JobKey<T> | 'mid' | 'tid' | 'start' | 'end']?: FilterValue;
} & {
  /** The column with the date for `start` and `end`. */
  dateField?: Column<T>;
  conditions?: ConditionList<T>;
  /** Returns only this number of rows, the newest first. */
  getLast?: number;
};

/** Converts only the letters from A to Z to upper case, because SQLite's function `upper` does the same. */
export const toUpperAscii = (text: string): string => text.replace(/[a-z]+/g, (letters) => letters.toUpperCase());

/** The rule for keys that add no condition by themselves. Other rules or the sorting use their values. */
export const noCondition = () => undefined;

/** Returns a filter without its empty values. An empty value would find no rows, while a missing one is ignored. */
export const omitBlank = <F extends object>(filter: F): Partial<F> =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => varcheck.isValid(value))) as Partial<F>;

/**
 * Returns the rule for the first or the last day of a filter. `defaultColumn` is used if the filter has no `dateField`.
 */
export const createDateRule =
  <T extends TableName>(op: 'gte' | 'lte', defaultColumn?: Column<T>): FilterRule<T> =>
  (val, { dateField }) => {
    const name = (dateField || defaultColumn) as Column<T> | undefined;
    if (!name) throw new Error('These rows have several days: say with "dateField" which one "start" and "end" mean.');
    return { name, op, val };
  };

/** Returns the condition for one key of a filter. */
export function createCondition<T extends TableName>(
  rule: FilterRule<T>,
  val: FilterValue,
  filter: FilterValues,
): Condition<T> | undefined {
  if (rule === noCondition) return undefined;
  // Finds nothing, because every row has an id.
  if (!varcheck.isValid(val)) return { name: 'tableID' as Column<T>, op: 'key' };
  if (typeof rule === 'function') return rule(String(val), filter);
  const [op, name]: readonly [Operator, Expression<T>] = typeof rule === 'string' ? ['eq', rule] : rule;
  return { name, op, val };
}

/**
 * Returns a list of conditions that must all be true. The database would treat a list with nothing but groups as
 * alternatives. So a condition that is always true is added to such a list.
 */
export function combineConditions<T extends TableName>(
  conditions: readonly (Condition<T> | undefined)[],
): ConditionList<T> {
  const givenConditions = conditions.filter((condition) => condition !== undefined);
  const hasOnlyGroups = givenConditions.length > 1 && givenConditions.every(Array.isArray);
  return hasOnlyGroups ? [...givenConditions, { name: 'tableID' as Column<T>, op: 'neq' }] : givenConditions;
}
