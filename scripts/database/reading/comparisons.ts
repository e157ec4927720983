import type { SqlValue } from '#device/sql/sql';

/** A part of an SQL condition, with the values for its placeholders ("?"). */
export interface SqlCondition {
  text: string;
  values: SqlValue[];
}

export type ConditionValue = string | number | boolean | null | undefined | readonly (string | number)[];

const createCondition = (text: string, ...values: SqlValue[]): SqlCondition => ({ text, values });

/** Escapes the characters that have a meaning in LIKE. Otherwise, a search for "50%" would also find "500". */
const escapePattern = (text: string): string => text.replace(/[\\%_]/g, '\\$&');

/**
 * Returns an operator that finds texts with the value at the start, at the end or anywhere. `not` is "NOT " or empty.
 */
const createLikeOperator =
  (prefix: '' | '%', suffix: '' | '%', not: '' | 'NOT ' = '') =>
  (column: string, value: string): SqlCondition =>
    createCondition(`${not}${column} LIKE ? ESCAPE '\\'`, prefix + escapePattern(value) + suffix);

const createComparison =
  (sqlOperator: string) =>
  (column: string, value: string): SqlCondition =>
    createCondition(`${column} ${sqlOperator} ?`, value);

const createListOperator =
  (sqlOperator: 'IN' | 'NOT IN') =>
  (column: string, _value: string, items: readonly string[]): SqlCondition =>
    createCondition(`${column} ${sqlOperator} (SELECT value FROM json_each(?))`, JSON.stringify(items));

/**
 * Finds columns that contain the value as a whole item of a list. The items are separated by spaces or commas: "B" is
 * an item of "A,B C", but not of "AB".
 */
const containsItem = (column: string, value: string): SqlCondition =>
  createCondition(
    `' ' || replace(${column}, ',', ' ') || ' ' LIKE ? ESCAPE '\\'`,
    `% ${escapePattern(value.replaceAll(',', ' '))} %`,
  );

const orIsBlank = (column: string, { text, values }: SqlCondition): SqlCondition => ({
  text: `(${column} = '' OR ${text})`,
  values,
});

/** How a condition of a query may compare a column with a value. Each operator returns the SQL for that. */
const operators = {
  /** Equals a key. An empty value finds nothing. */
  key: createComparison('='),
  /** Equals the value, in capitals or not. */
  lk: (column: string, value: string) => createCondition(`${column} = ? COLLATE NOCASE`, value),
  eq: createComparison('='),
  neq: createComparison('!='),
  gt: createComparison('>'),
  gte: createComparison('>='),
  lte: createComparison('<='),
  /** Starts with the value. */
  sw: createLikeOperator('', '%'),
  /** Contains the value. */
  co: createLikeOperator('%', '%'),
  /**
   * Contains the value as an item of a list, or is blank. A code without a list of branches, for example, is for all
   * branches.
   */
  cob: (column: string, value: string) => orIsBlank(column, containsItem(column, value)),
  /** Contains the value as an item of a list. */
  cnob: containsItem,
  /** Doesn't contain the value, or is blank. */
  ncob: (column: string, value: string) => orIsBlank(column, createLikeOperator('%', '%', 'NOT ')(column, value)),
  in: createListOperator('IN'),
  nin: createListOperator('NOT IN'),
  // Public API. The app itself doesn't use these.
  lt: createComparison('<'),
  is: createComparison('IS'),
  nis: createComparison('IS NOT'),
  nsw: createLikeOperator('', '%', 'NOT '),
  /** Ends with the value. */
  ew: createLikeOperator('%', ''),
  new: createLikeOperator('%', '', 'NOT '),
  nco: createLikeOperator('%', '%', 'NOT '),
} satisfies Record<string, (column: string, value: string, items: readonly string[]) => SqlCondition>;

/**
 * How a condition compares a column with its value. If the value is empty, `key` finds nothing. `eq` and `neq` compare
 * with an empty text, and `gt`, `gte`, `lt` and `lte` with "0". All other operators are then ignored.
 */
export type Operator = keyof typeof operators;

const valuesForBlank: Partial<Record<Operator, string>> = { eq: '', neq: '', gt: '0', gte: '0', lt: '0', lte: '0' };

/** Returns the SQL of a condition, or undefined if it is ignored because its value is empty. */
export function toSqlCondition(operator: Operator, column: string, value: ConditionValue): SqlCondition | undefined {
  if (Array.isArray(value)) return operators[operator](column, value.join(','), value.map(String));
  if (value) return operators[operator](column, String(value), String(value).split(','));
  if (operator === 'key') return createCondition('FALSE');
  const comparedText = valuesForBlank[operator];
  return comparedText === undefined ? undefined : operators[operator](column, comparedText, []);
}
