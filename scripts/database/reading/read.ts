import type { SqlError, SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
import { enqueueRead } from '../files/accessQueue';
import { type Db, dbOfTable, runStatements } from '../files/files';
import type { AccessOptions } from '../files/readiness';
import { logError } from '../log';
import { columnOf } from '../map/columns';
import type { TableName } from '../rows';
import { type Column, type QuerySpec, type RowList, select } from './query';

export interface StatementSpec extends AccessOptions {
  query: string;
  values?: readonly SqlValue[];
  /** By default, the current user's database. */
  db?: Db;
}

async function runAndLogFailedSql(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  try {
    return await runStatements(db, statements);
  } catch (error) {
    const { message, statementIndex = 0 } = error as SqlError;
    logError(`${message}\nQuery: ${statements[statementIndex]?.sql}`);
    throw error;
  }
}

/** If the statement writes, the change isn't added to the change log. */
export async function qp<R = SqlRow>({ query, values, ...accessOptions }: StatementSpec): Promise<R[]> {
  if (!query.trim()) throw new Error('The query is blank.');
  const [result] = await enqueueRead(accessOptions, (db) => runAndLogFailedSql(db, [{ sql: query, values }]));
  return (result?.rows ?? []) as R[];
}

export async function q<T extends TableName>(spec: QuerySpec<T>): Promise<RowList<T>> {
  const [result] = await enqueueRead(spec, (db) => runAndLogFailedSql(dbOfTable(spec.table, db), [select(spec)]));
  return (result?.rows ?? []) as unknown as RowList<T>;
}

type Specs<Ts extends readonly TableName[]> = { readonly [I in keyof Ts]: QuerySpec<Ts[I]> };
type RowLists<Ts extends readonly TableName[]> = { -readonly [I in keyof Ts]: RowList<Ts[I]> };

/** Running several queries at once is faster than one after the other. */
export const queryMany = <Ts extends readonly TableName[]>(specs: Specs<Ts>): Promise<RowLists<Ts>> =>
  enqueueRead({ db: specs.find(({ db }) => db)?.db }, async (userDb) => {
    const queries = specs.map((spec) => ({ db: dbOfTable(spec.table, spec.db ?? userDb), statement: select(spec) }));
    const rowsByStatement = new Map<Statement, unknown[]>();
    const runQueriesOfDb = async (db: Db) => {
      const statements = queries.filter((query) => query.db === db).map((query) => query.statement);
      const results = await runAndLogFailedSql(db, statements);
      for (const [index, { rows }] of results.entries()) rowsByStatement.set(statements[index] as Statement, rows);
    };
    const databases = new Set(queries.map((query) => query.db));
    await Promise.all([...databases].map(runQueriesOfDb));
    return queries.map(({ statement }) => rowsByStatement.get(statement)) as unknown as RowLists<Ts>;
  });

/**
 * Returns the row IDs by key. With a single query, this finds the local copies of thousands of received rows. Empty
 * keys are ignored.
 */
export async function findLocalIds<T extends TableName>(
  table: T,
  column: Column<T>,
  keys: readonly (string | number)[],
  db?: Db,
): Promise<Map<string, number>> {
  const [result] = await enqueueRead({ db }, (userDb) => {
    const keyColumn = columnOf(table, column);
    // If several rows have the same key, the oldest counts. It comes last, so that it replaces the others in the map.
    const sql = `SELECT ${keyColumn} AS foundKey, tableID FROM ${table}
      WHERE ${keyColumn} != '' AND ${keyColumn} IN (SELECT value FROM json_each(?)) ORDER BY tableID DESC`;
    return runAndLogFailedSql(dbOfTable(table, userDb), [{ sql, values: [JSON.stringify(keys.map(String))] }]);
  });
  return new Map(result?.rows.map(({ foundKey, tableID }) => [String(foundKey), Number(tableID)]));
}

export const getLast = <T extends TableName>(table: T): Promise<RowList<T>> =>
  q({ table, order: 'tableID desc' as QuerySpec<T>['order'], limit: 1 });

/** Works even while a database is being opened. */
export async function recordCount(table: TableName): Promise<number> {
  columnOf(table, 'tableID'); // throws an error if there is no such table
  try {
    const [result] = await enqueueRead({ force: true, nowait: true }, (db) =>
      runStatements(dbOfTable(table, db), [{ sql: `SELECT count(*) AS count FROM ${table}` }]),
    );
    return Number(result?.rows[0]?.count ?? 0);
  } catch (cause) {
    throw new Error('Record Count Error', { cause });
  }
}
