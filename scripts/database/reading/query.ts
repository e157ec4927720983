import type { SqlValue, Statement } from '#device/sql/sql';
import type { Db } from '../files/files';
import { columnOf, columnsOf } from '../map/columns';
import type { TableName, Tables } from '../rows';
import { type Operator, type SqlCondition, toSqlCondition } from './comparisons';
import { updateNumbersInCondition } from './jobNumbers';

export type Column<T extends TableName> = keyof Tables[T] & string;

/** A column, or one of the few functions of a column that reads need. */
export type Expression<T extends TableName> = Column<T> | `upper(${Column<T>})` | `cast(${Column<T>} as integer)`;

export type Order<T extends TableName> =
  Expression<T> | 'intSort' | `${Column<T> | 'intSort'} desc` | `${Column<T>} COLLATE NOCASE`;

export interface QueryCondition<T extends TableName> {
  name: Expression<T>;
  op: Operator;
  /** `in` and `nin` take a list, or a text with commas between its items. */
  val?: string | number | boolean | null | readonly (string | number)[];
}

/** Conditions side by side must all hold; a list of nothing but lists holds when one of them does. */
export type ConditionList<T extends TableName> = readonly (QueryCondition<T> | ConditionList<T>)[];

export interface QuerySpec<T extends TableName> {
  table: T;
  /** Left out, or a list in which nothing is asked for: every row. */
  conditions?: ConditionList<T>;
  /** Only these, each combination once; with `tableID`, each row. */
  fields?: readonly Expression<T>[];
  order?: Order<T> | readonly Order<T>[];
  limit?: number;
  /** Comes back as the number `intSort`, for sorting texts that hold numbers. */
  intSort?: Column<T>;
  /** Whose data: the current database when left out. Codes and languages always lie in their own. */
  db?: Db;
  /** May run while a database is being opened. */
  force?: boolean;
  /** Does not wait for an opening to end. */
  nowait?: boolean;
}

export type ResultRow<T extends TableName> = Tables[T] & { groupId: string; intSort?: number };
export type RowList<T extends TableName> = ResultRow<T>[];

const EXPRESSION = /^(upper\(|cast\()?(\w+)( as integer\)|\))?$/i;

function expression(table: string, text: string): string {
  const [, before = '', name = '', after = ''] = EXPRESSION.exec(text) ?? [];
  return before + columnOf(table, name) + after;
}

function orderItem(table: string, text: string): string {
  const [, name = text, manner = ''] = /^(.*?)((?: collate nocase)?(?: desc| asc)?)$/i.exec(text) ?? [];
  return (name === 'intSort' ? name : expression(table, name)) + manner;
}

const isList = <T extends TableName>(entry: QueryCondition<T> | ConditionList<T>): entry is ConditionList<T> =>
  Array.isArray(entry);

const join = (terms: readonly SqlCondition[], word: string): SqlCondition => ({
  text: terms.map(({ text }) => text).join(word),
  values: terms.flatMap(({ values }) => values),
});

function where<T extends TableName>(table: T, list: ConditionList<T>): SqlCondition | undefined {
  const nested: SqlCondition[] = [];
  const own: SqlCondition[] = [];
  for (const entry of list) {
    const term = isList(entry)
      ? where(table, entry)
      : toSqlCondition(entry.op, expression(table, entry.name), updateNumbersInCondition(entry.name, entry.val));
    if (term) (isList(entry) ? nested : own).push(term);
  }
  if (!nested.length && !own.length) return undefined;
  const { text, values } = join([...nested, ...own], own.length ? ' AND ' : ' OR ');
  return { text: `(${text})`, values };
}

/** The SQL of a description: names come from the data map, values are always bound. */
export function select<T extends TableName>(spec: QuerySpec<T>): Statement {
  const { table, conditions, fields, order = [], limit, intSort } = spec;
  columnsOf(table);
  const chosen = fields?.length ? fields.map((field) => expression(table, field)) : [`${table}.*`];
  // Beside fields that do not decide it, the number would tell equal combinations apart: the lowest stands for them.
  const groups =
    intSort && !fields?.some((field) => field === intSort || field === 'tableID') && fields?.length
      ? chosen.join(', ')
      : '';
  const number = intSort && `cast(${expression(table, intSort)} as integer)`;
  if (number) chosen.push(`${groups ? `min(${number})` : number} AS intSort`);
  const condition = conditions && where(table, conditions);
  const sorted = [order].flat().map((item) => orderItem(table, item));
  const values: SqlValue[] = [...(condition?.values ?? [])];
  const once = fields?.length && !fields.includes('tableID') ? 'DISTINCT ' : '';
  const columns = `'1' AS groupId, ${chosen.join(', ')}`;
  // Sorting whole rows takes the database longer than reading them: it sorts their ids, and reads the rows in that order.
  const sortsIds = sorted.length > 0 && !once;
  let sql = `SELECT ${sortsIds ? `tableID AS place${number ? `, ${number} AS intSort` : ''}` : once + columns} FROM ${table}`;
  if (condition) sql += ` WHERE ${condition.text}`;
  if (groups) sql += ` GROUP BY ${groups}`;
  if (sorted.length) sql += ` ORDER BY ${sorted.join(', ')}`;
  // Beneath a join, only an order with a limit is sure to be kept; -1 is none.
  if (limit !== undefined || sortsIds) {
    sql += ' LIMIT ?';
    values.push(limit ?? -1);
  }
  if (sortsIds) sql = `SELECT ${columns} FROM (${sql}) CROSS JOIN ${table} ON tableID = place`;
  return { sql, values };
}
