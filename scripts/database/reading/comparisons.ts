import type { SqlValue } from '#device/sql/sql';

export interface SqlCondition {
  text: string;
  values: SqlValue[];
}

export type ConditionValue = string | number | boolean | null | undefined | readonly (string | number)[];

const createCondition = (text: string, ...values: SqlValue[]): SqlCondition => ({ text, values });

/** Without this, a search for "50%" would also find "500". */
const escapePattern = (text: string): string => text.replace(/[\\%_]/g, '\\$&');

type SqlOperator = (column: string, value: string, items: readonly string[]) => SqlCondition;

interface LikeOptions {
  allowsTextBefore?: boolean;
  allowsTextAfter?: boolean;
  isNegated?: boolean;
}

/** These operators ignore case. */
function createLikeOperator({ allowsTextBefore, allowsTextAfter, isNegated }: LikeOptions): SqlOperator {
  const not = isNegated ? 'NOT ' : '';
  const prefix = allowsTextBefore ? '%' : '';
  const suffix = allowsTextAfter ? '%' : '';
  return (column, value) =>
    createCondition(`${not}${column} LIKE ? ESCAPE '\\'`, prefix + escapePattern(value) + suffix);
}

const anywhere = { allowsTextBefore: true, allowsTextAfter: true };
const doesNotContain = createLikeOperator({ ...anywhere, isNegated: true });

function createComparison(sqlOperator: string): SqlOperator {
  return (column, value) => createCondition(`${column} ${sqlOperator} ?`, value);
}

function createListOperator(sqlOperator: 'IN' | 'NOT IN'): SqlOperator {
  return (column, _value, items) =>
    createCondition(`${column} ${sqlOperator} (SELECT value FROM json_each(?))`, JSON.stringify(items));
}

/** The items of a list are separated by spaces or commas: "B" is an item of "A,B C", but not of "AB". */
const containsItem: SqlOperator = (column, value) =>
  createCondition(
    `' ' || replace(${column}, ',', ' ') || ' ' LIKE ? ESCAPE '\\'`,
    `% ${escapePattern(value.replaceAll(',', ' '))} %`,
  );

const allowBlank = (column: string, { text, values }: SqlCondition): SqlCondition => ({
  text: `(${column} = '' OR ${text})`,
  values,
});

const operators = {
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
  /** Has the value as an item, or is blank. For example, a setting without a list of branches is for all branches. */
  cob: (column, value, items) => allowBlank(column, containsItem(column, value, items)),
  /** Has the value as an item. A blank column doesn't match. */
  cnob: containsItem,
  /** Doesn't contain the value, or is blank. */
  ncob: (column, value, items) => allowBlank(column, doesNotContain(column, value, items)),
  in: createListOperator('IN'),
  nin: createListOperator('NOT IN'),
  lt: createComparison('<'),
  // The app doesn't use these functions yet. Keep them and their names. An "n" at the beginning means "not".
  is: createComparison('IS'),
  nis: createComparison('IS NOT'),
  nsw: createLikeOperator({ allowsTextAfter: true, isNegated: true }),
  /** Ends with the value. */
  ew: createLikeOperator({ allowsTextBefore: true }),
  new: createLikeOperator({ allowsTextBefore: true, isNegated: true }),
  nco: doesNotContain,
} satisfies Record<string, SqlOperator>;

/**
 * If the value of a condition is empty or 0, `key` finds nothing. `eq` and `neq` compare with an empty text, and `gt`,
 * `gte`, `lt` and `lte` with "0". A condition with any other operator is then ignored. An empty list is never ignored.
 */
export type Operator = keyof typeof operators;

const valuesForBlank: Partial<Record<Operator, string>> = { eq: '', neq: '', gt: '0', gte: '0', lt: '0', lte: '0' };

export function toSqlCondition(operator: Operator, column: string, value: ConditionValue): SqlCondition | undefined {
  if (Array.isArray(value)) return operators[operator](column, value.join(','), value.map(String));
  if (value) return operators[operator](column, String(value), String(value).split(','));
  if (operator === 'key') return createCondition('FALSE');
  const comparedText = valuesForBlank[operator];
  return comparedText === undefined ? undefined : operators[operator](column, comparedText, []);
}
