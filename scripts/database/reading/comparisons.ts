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

/*
 * The operators of a query. Each is a function that returns the SQL condition for a column and a value. The functions
 * below create operators that only differ in a part of the SQL.
 */

type SqlOperator = (column: string, value: string, items: readonly string[]) => SqlCondition;

interface LikeOptions {
  /** Whether other text may be before the value. */
  allowsTextBefore?: boolean;
  /** Whether other text may follow the value. */
  allowsTextAfter?: boolean;
  /** Finds all other texts instead. */
  isNegated?: boolean;
}

/** Creates an operator that finds texts with the value at their start, at their end or anywhere, ignoring case. */
function createLikeOperator({ allowsTextBefore, allowsTextAfter, isNegated }: LikeOptions): SqlOperator {
  const not = isNegated ? 'NOT ' : '';
  const prefix = allowsTextBefore ? '%' : '';
  const suffix = allowsTextAfter ? '%' : '';
  return (column, value) =>
    createCondition(`${not}${column} LIKE ? ESCAPE '\\'`, prefix + escapePattern(value) + suffix);
}

const anywhere = { allowsTextBefore: true, allowsTextAfter: true };
const doesNotContain = createLikeOperator({ ...anywhere, isNegated: true });

/** Creates an operator that compares a column with a single value, such as `rcdesc = ?`. */
function createComparison(sqlOperator: string): SqlOperator {
  return (column, value) => createCondition(`${column} ${sqlOperator} ?`, value);
}

/** Creates an operator that compares a column with all items of a list. The list is passed to SQL as JSON. */
function createListOperator(sqlOperator: 'IN' | 'NOT IN'): SqlOperator {
  return (column, _value, items) =>
    createCondition(`${column} ${sqlOperator} (SELECT value FROM json_each(?))`, JSON.stringify(items));
}

/**
 * Finds columns that contain the value as a whole item of a list. The items are separated by spaces or commas: "B" is
 * an item of "A,B C", but not of "AB".
 */
const containsItem: SqlOperator = (column, value) =>
  createCondition(
    `' ' || replace(${column}, ',', ' ') || ' ' LIKE ? ESCAPE '\\'`,
    `% ${escapePattern(value.replaceAll(',', ' '))} %`,
  );

const allowBlank = (column: string, { text, values }: SqlCondition): SqlCondition => ({
  text: `(${column} = '' OR ${text})`,
  values,
});

/** The operators with which a query may compare a column with a value. Each function returns the SQL of a condition. */
const operators = {
  /** Equals a key. An empty value finds nothing. */
  key: createComparison('='),
  /** Equals the value, ignoring case. */
  lk: (column, value) => createCondition(`${column} = ? COLLATE NOCASE`, value),
  eq: createComparison('='),
  neq: createComparison('!='),
  gt: createComparison('>'),
  gte: createComparison('>='),
  lte: createComparison('<='),
  /** Starts with the value. */
  sw: createLikeOperator({ allowsTextAfter: true }),
  /** Contains the value. */
  co: createLikeOperator(anywhere),
  /**
   * Contains the value as an item of a list, or is blank. For example, a setting without a list of branches is for all
   * branches.
   */
  cob: (column, value, items) => allowBlank(column, containsItem(column, value, items)),
  /** Contains the value as an item of a list. A blank column doesn't match. */
  cnob: containsItem,
  /** Doesn't contain the value, or is blank. */
  ncob: (column, value, items) => allowBlank(column, doesNotContain(column, value, items)),
  in: createListOperator('IN'),
  nin: createListOperator('NOT IN'),
  // The app doesn't use these functions yet. Keep them and their names. An "n" at the beginning means "not".
  lt: createComparison('<'),
  is: createComparison('IS'),
  nis: createComparison('IS NOT'),
  nsw: createLikeOperator({ allowsTextAfter: true, isNegated: true }),
  /** Ends with the value. */
  ew: createLikeOperator({ allowsTextBefore: true }),
  new: createLikeOperator({ allowsTextBefore: true, isNegated: true }),
  nco: doesNotContain,
} satisfies Record<string, SqlOperator>;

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
