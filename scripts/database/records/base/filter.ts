import type { Column, ConditionList, Expression, Operator, TableName } from '#database/database';
import { varcheck } from '#values/varcheck';

export type FilterValue = string | number | boolean | null | undefined;

/** What a filter record holds, whatever its table. */
export type FilterValues = Readonly<Record<string, FilterValue>>;

/** A condition, or a group of them. */
export type Condition<T extends TableName> = ConditionList<T>[number];

/**
 * What a filter key asks of its table: that a column equals the value, another test of a column,
 * or a condition made from the value. A key that is left out asks nothing; an empty one finds nothing.
 */
export type FilterRule<T extends TableName> =
  Column<T> | readonly [Operator, Expression<T>] | ((value: string, filter: FilterValues) => Condition<T> | undefined);

/** The app says `rp`; the other is offered by name. */
type JobKey<T extends TableName> = 'rpidnumber' extends Column<T> ? 'rp' | 'rpidnumber' : never;

/** How rows are asked for: every key that is there must hold. */
export type Filter<T extends TableName, K extends string = never> = {
  [P in K | JobKey<T> | 'mid' | 'tid' | 'start' | 'end']?: FilterValue;
} & {
  /** The column that `start` and `end` are about. */
  dateField?: Column<T>;
  conditions?: ConditionList<T>;
  /** Only so many rows, the newest first. */
  getLast?: number;
};

/** Capitals as `upper` makes them in the database, which knows those from A to Z only. */
export const toUpperAscii = (text: string): string => text.replace(/[a-z]+/g, (letters) => letters.toUpperCase());

/** For keys that other rules or the order read. */
export const noCondition = () => undefined;

/** What is known of the rows, for a read that takes all of them where nothing is: blank keys are left out. */
export const omitBlank = <F extends object>(filter: F): Partial<F> =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => varcheck.isValid(value))) as Partial<F>;

export const createDateRule =
  <T extends TableName>(op: 'gte' | 'lte', usual?: Column<T>): FilterRule<T> =>
  (val, { dateField }) => {
    const name = (dateField || usual) as Column<T> | undefined;
    if (!name) throw new Error('These rows have several days: say with "dateField" which one "start" and "end" mean.');
    return { name, op, val };
  };

export function createCondition<T extends TableName>(
  rule: FilterRule<T>,
  val: FilterValue,
  filter: FilterValues,
): Condition<T> | undefined {
  if (rule === noCondition) return undefined;
  if (!varcheck.isValid(val)) return { name: 'tableID' as Column<T>, op: 'key' };
  if (typeof rule === 'function') return rule(String(val), filter);
  const [op, name]: readonly [Operator, Expression<T>] = typeof rule === 'string' ? ['eq', rule] : rule;
  return { name, op, val };
}

/** Conditions that must all hold. Groups alone would be alternatives, so a condition that always holds joins them. */
export function combineConditions<T extends TableName>(
  conditions: readonly (Condition<T> | undefined)[],
): ConditionList<T> {
  const asked = conditions.filter((condition) => condition !== undefined);
  const groupsOnly = asked.length > 1 && asked.every(Array.isArray);
  return groupsOnly ? [...asked, { name: 'tableID' as Column<T>, op: 'neq' }] : asked;
}
