import type { SqlValue } from '#device/sql/sql';

export interface SqlCondition {
  text: string;
  values: SqlValue[];
}

export type ConditionValue = string | number | boolean | null | undefined | readonly (string | number)[];

const term = (text: string, ...values: SqlValue[]): SqlCondition => ({ text, values });

/** What somebody typed stands for itself: "50%" finds no "500". */
const plain = (text: string): string => text.replace(/[\\%_]/g, '\\$&');

const like =
  (before: string, after: string, not = '') =>
  (name: string, value: string): SqlCondition =>
    term(`${not}${name} LIKE ? ESCAPE '\\'`, before + plain(value) + after);

const compared =
  (operator: string) =>
  (name: string, value: string): SqlCondition =>
    term(`${name} ${operator} ?`, value);

const among =
  (word: string) =>
  (name: string, _value: string, items: readonly string[]): SqlCondition =>
    term(`${name} ${word} (SELECT value FROM json_each(?))`, JSON.stringify(items));

/** Lists are kept with blanks or commas between their items; "B" is an item of "A,B C", not of "AB". */
const listed = (name: string, value: string): SqlCondition =>
  term(`' ' || replace(${name}, ',', ' ') || ' ' LIKE ? ESCAPE '\\'`, `% ${plain(value.replaceAll(',', ' '))} %`);

const orBlank = (name: string, { text, values }: SqlCondition): SqlCondition => ({
  text: `(${name} = '' OR ${text})`,
  values,
});

const operators = {
  /** The test for an identity: a blank value finds nothing. */
  key: compared('='),
  lk: (name: string, value: string) => term(`${name} = ? COLLATE NOCASE`, value),
  eq: compared('='),
  neq: compared('!='),
  gt: compared('>'),
  gte: compared('>='),
  lte: compared('<='),
  sw: like('', '%'),
  co: like('%', '%'),
  /** Has the value as a whole item of its list, or is blank: a code for everybody. */
  cob: (name: string, value: string) => orBlank(name, listed(name, value)),
  cnob: listed,
  ncob: (name: string, value: string) => orBlank(name, like('%', '%', 'NOT ')(name, value)),
  in: among('IN'),
  nin: among('NOT IN'),
  // Offered by name; the app itself has no caller.
  lt: compared('<'),
  is: compared('IS'),
  nis: compared('IS NOT'),
  nsw: like('', '%', 'NOT '),
  ew: like('%', ''),
  new: like('%', '', 'NOT '),
  nco: like('%', '%', 'NOT '),
} satisfies Record<string, (name: string, value: string, items: readonly string[]) => SqlCondition>;

/**
 * With a blank value, `key` finds nothing; `eq` and `neq` compare with the empty text, `gt`, `gte`, `lt` and `lte`
 * with "0"; every other operator then asks nothing.
 */
export type Operator = keyof typeof operators;

const forBlank: Partial<Record<Operator, string>> = { eq: '', neq: '', gt: '0', gte: '0', lt: '0', lte: '0' };

/** Nothing when the condition asks nothing. */
export function toSqlCondition(op: Operator, name: string, value: ConditionValue): SqlCondition | undefined {
  if (Array.isArray(value)) return operators[op](name, value.join(','), value.map(String));
  if (value) return operators[op](name, String(value), String(value).split(','));
  if (op === 'key') return term('FALSE');
  const text = forBlank[op];
  return text === undefined ? undefined : operators[op](name, text, []);
}
