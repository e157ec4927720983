import type { Column, ConditionList, Expression, Operator, TableName } from '#database/database';
import { varcheck } from '#values/varcheck';

/*
 * A filter such as `{ rp: '1234', type: 'Furniture' }` selects the rows that are read from a table. Each table has
 * rules that turn the keys of a filter into conditions for the database.
 */

export type FilterValue = string | number | boolean | null | undefined;

/** A filter for any table. */
export type FilterValues = Readonly<Record<string, FilterValue>>;

/** A condition, or a group of conditions. */
export type Condition<T extends TableName> = ConditionList<T>[number];

/**
 * Defines what a key of a filter means. The rule is one of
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

/** Selects the rows that are read from a table. They must match all keys. */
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

/** The rule for filter keys without a condition of their own. Other rules or the sorting use their values. */
export const noCondition = () => undefined;

/**
 * Returns a filter for database rows without its empty values. A key with an empty value would find no rows, while a
 * missing key is ignored.
 */
export const omitBlank = <F extends object>(filter: F): Partial<F> =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => varcheck.isValid(value))) as Partial<F>;

/**
 * Returns the rule for the filter keys `start` (operator "gte") and `end` ("lte"), which limit the rows to a range of
 * days. A filter can name the column with the day in `dateField`. Otherwise `defaultColumn` is used.
 */
export const createDateRule =
  <T extends TableName>(operator: 'gte' | 'lte', defaultColumn?: Column<T>): FilterRule<T> =>
  (day, { dateField }) => {
    const dateColumn = (dateField || defaultColumn) as Column<T> | undefined;
    // The developer has to set `dateField` to the column that `start` and `end` limit.
    if (!dateColumn)
      throw new Error('These rows have several days: say with "dateField" which one "start" and "end" mean.');
    return { name: dateColumn, op: operator, val: day };
  };

/**
 * Returns the database condition for one key of a filter. For example, the key `type` with the value "Furniture"
 * becomes the condition that the column `rctype` equals "Furniture". `rule` defines what the key means.
 */
export function createCondition<T extends TableName>(
  rule: FilterRule<T>,
  value: FilterValue,
  filter: FilterValues,
): Condition<T> | undefined {
  if (rule === noCondition) return undefined;
  // An empty value must find no rows. The operator "key" means "equals, and isn't empty", so without a value it never
  // matches.
  if (!varcheck.isValid(value)) return { name: 'tableID' as Column<T>, op: 'key' };
  if (typeof rule === 'function') return rule(String(value), filter);
  const [operator, column]: readonly [Operator, Expression<T>] = typeof rule === 'string' ? ['eq', rule] : rule;
  return { name: column, op: operator, val: value };
}

/**
 * Returns a list of database conditions that must all be true. The database combines a list that contains only groups
 * of conditions with OR. To get AND, such a list also gets a condition that is always true: every row has a row ID.
 */
export function combineConditions<T extends TableName>(
  conditions: readonly (Condition<T> | undefined)[],
): ConditionList<T> {
  const givenConditions = conditions.filter((condition) => condition !== undefined);
  const hasOnlyGroups = givenConditions.length > 1 && givenConditions.every(Array.isArray);
  return hasOnlyGroups ? [...givenConditions, { name: 'tableID' as Column<T>, op: 'neq' }] : givenConditions;
}
