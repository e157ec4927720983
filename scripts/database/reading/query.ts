import type { SqlValue, Statement } from '#device/sql/sql';
import type { Db } from '../files/files';
import { columnOf, columnsOf } from '../map/columns';
import type { TableName, Tables } from '../rows';
import { type Operator, type SqlCondition, toSqlCondition } from './comparisons';
import { updateNumbersInCondition } from './jobNumbers';

export type Column<T extends TableName> = keyof Tables[T] & string;

export type Expression<T extends TableName> = Column<T> | `upper(${Column<T>})` | `cast(${Column<T>} as integer)`;

export type Order<T extends TableName> =
  Expression<T> | 'intSort' | `${Column<T> | 'intSort'} desc` | `${Column<T>} COLLATE NOCASE`;

export interface QueryCondition<T extends TableName> {
  name: Expression<T>;
  op: Operator;
  /** For `in` and `nin`, this is a list, or a text with commas between its items. */
  val?: string | number | boolean | null | readonly (string | number)[];
}

/**
 * All conditions of a list must be true. But if a list only contains other lists, one of these is enough. For example,
 * `[[a, b], [c]]` means "(a and b) or c".
 */
export type ConditionList<T extends TableName> = readonly (QueryCondition<T> | ConditionList<T>)[];

export interface QuerySpec<T extends TableName> {
  table: T;
  /** If all conditions are ignored because their values are empty, all rows are returned. */
  conditions?: ConditionList<T>;
  /** Rows that are equal in these columns are returned only once, unless `tableID` is among them. */
  fields?: readonly Expression<T>[];
  order?: Order<T> | readonly Order<T>[];
  limit?: number;
  /** This column is also returned as the number `intSort`, so that "10" can be sorted after "9". */
  intSort?: Column<T>;
  /** By default, the current user's database. Reference data and translations have a database of their own. */
  db?: Db;
  /** Runs even if the databases aren't open: after ten seconds, or at once with `nowait`. */
  force?: boolean;
  /** Doesn't wait until the databases are open. Without `force`, the query then fails. */
  nowait?: boolean;
}

export type ResultRow<T extends TableName> = Tables[T] & { groupId: string; intSort?: number };
export type RowList<T extends TableName> = ResultRow<T>[];

const EXPRESSION = /^(upper\(|cast\()?(\w+)( as integer\)|\))?$/i;

function toSqlExpression(table: string, text: string): string {
  const [, functionStart = '', column = '', functionEnd = ''] = EXPRESSION.exec(text) ?? [];
  return functionStart + columnOf(table, column) + functionEnd;
}

function toSqlOrder(table: string, text: string): string {
  const [, expression = text, direction = ''] = /^(.*?)((?: collate nocase)?(?: desc| asc)?)$/i.exec(text) ?? [];
  return (expression === 'intSort' ? expression : toSqlExpression(table, expression)) + direction;
}

const isList = <T extends TableName>(entry: QueryCondition<T> | ConditionList<T>): entry is ConditionList<T> =>
  Array.isArray(entry);

const joinConditions = (conditions: readonly SqlCondition[], operator: ' AND ' | ' OR '): SqlCondition => ({
  text: conditions.map(({ text }) => text).join(operator),
  values: conditions.flatMap(({ values }) => values),
});

function toSqlConditions<T extends TableName>(table: T, list: ConditionList<T>): SqlCondition | undefined {
  const nestedLists: SqlCondition[] = [];
  const singleConditions: SqlCondition[] = [];
  for (const entry of list) {
    if (isList(entry)) {
      const nestedList = toSqlConditions(table, entry);
      if (nestedList) nestedLists.push(nestedList);
      continue;
    }
    const { name: column, op: operator, val: value } = entry;
    // A page may still use the temporary number of a job that has got another one.
    const latestValue = updateNumbersInCondition(column, value);
    const condition = toSqlCondition(operator, toSqlExpression(table, column), latestValue);
    if (condition) singleConditions.push(condition);
  }
  if (!nestedLists.length && !singleConditions.length) return undefined;
  const operator = singleConditions.length ? ' AND ' : ' OR ';
  const { text, values } = joinConditions([...nestedLists, ...singleConditions], operator);
  return { text: `(${text})`, values };
}

export function select<T extends TableName>(spec: QuerySpec<T>): Statement {
  const { table, conditions, fields = [], order = [], limit, intSort } = spec;
  columnsOf(table); // throws an error if there is no such table
  const selectedColumns = fields.length ? fields.map((field) => toSqlExpression(table, field)) : [`${table}.*`];
  const isDistinct = fields.length > 0 && !fields.includes('tableID');

  // Rows that are equal in the selected fields may differ in `intSort`. Then they are grouped, and the lowest number
  // counts.
  const isNumberSelected = fields.some((field) => field === intSort || field === 'tableID');
  const groupColumns = intSort && !isNumberSelected && fields.length ? selectedColumns.join(', ') : '';
  const sortNumber = intSort && `cast(${toSqlExpression(table, intSort)} as integer)`;
  if (sortNumber) selectedColumns.push(`${groupColumns ? `min(${sortNumber})` : sortNumber} AS intSort`);
  // All rows have the same `groupId`. Lists that aren't grouped by a column use it to show all rows in one group.
  const columns = `'1' AS groupId, ${selectedColumns.join(', ')}`;

  // Sorting whole rows is slow. So only the row IDs are sorted, and then the rows are read in that order.
  const sqlOrder = [order].flat().map((part) => toSqlOrder(table, part));
  const sortsRowIds = sqlOrder.length > 0 && !isDistinct;
  const rowIdColumns = `tableID AS place${sortNumber ? `, ${sortNumber} AS intSort` : ''}`;
  const condition = conditions && toSqlConditions(table, conditions);
  const values: SqlValue[] = [...(condition?.values ?? [])];
  const allColumns = isDistinct ? `DISTINCT ${columns}` : columns;
  let sql = `SELECT ${sortsRowIds ? rowIdColumns : allColumns} FROM ${table}`;
  if (condition) sql += ` WHERE ${condition.text}`;
  if (groupColumns) sql += ` GROUP BY ${groupColumns}`;
  if (sqlOrder.length) sql += ` ORDER BY ${sqlOrder.join(', ')}`;
  // The database only keeps the order of the row IDs if there is a limit. -1 means that there is none.
  if (limit !== undefined || sortsRowIds) {
    sql += ' LIMIT ?';
    values.push(limit ?? -1);
  }
  if (sortsRowIds) sql = `SELECT ${columns} FROM (${sql}) CROSS JOIN ${table} ON tableID = place`;
  return { sql, values };
}
