import type { SqlResult, SqlRow, SqlValue, Statement } from '#device/sql/sql';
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
  /** The current database when left out. */
  db?: Db;
}

async function attempt(db: Db, statements: readonly Statement[]): Promise<SqlResult[]> {
  try {
    return await runStatements(db, statements);
  } catch (error) {
    const { message, step = 0 } = error as { message: string; step?: number };
    logError(`${message}\nQuery: ${statements[step]?.sql}`);
    throw error;
  }
}

/** One statement in a transaction of its own, without change log: answers its rows. */
export async function qp<R = SqlRow>({ query, values, ...entry }: StatementSpec): Promise<R[]> {
  if (!query.trim()) throw new Error('The query is blank.');
  const [result] = await enqueueRead(entry, (db) => attempt(db, [{ sql: query, values }]));
  return (result?.rows ?? []) as R[];
}

export async function q<T extends TableName>(spec: QuerySpec<T>): Promise<RowList<T>> {
  const [result] = await enqueueRead(spec, (db) => attempt(dbOfTable(spec.table, db), [select(spec)]));
  return (result?.rows ?? []) as unknown as RowList<T>;
}

type Specs<Ts extends readonly TableName[]> = { readonly [I in keyof Ts]: QuerySpec<Ts[I]> };
type Answers<Ts extends readonly TableName[]> = { -readonly [I in keyof Ts]: RowList<Ts[I]> };

/** Many reads, one transaction for each database: answers their rows in the order asked. */
export const queryMany = <Ts extends readonly TableName[]>(specs: Specs<Ts>): Promise<Answers<Ts>> =>
  enqueueRead({ db: specs.find(({ db }) => db)?.db }, async (user) => {
    const asked = specs.map((spec) => ({ db: dbOfTable(spec.table, spec.db ?? user), statement: select(spec) }));
    const answers = new Map<Statement, unknown[]>();
    const readIn = async (db: Db) => {
      const statements = asked.filter((one) => one.db === db).map((one) => one.statement);
      for (const [i, { rows }] of (await attempt(db, statements)).entries())
        answers.set(statements[i] as Statement, rows);
    };
    await Promise.all([...new Set(asked.map((one) => one.db))].map(readIn));
    return asked.map(({ statement }) => answers.get(statement)) as unknown as Answers<Ts>;
  });

/**
 * The local copies of received rows: row ids by the office's key, for thousands of keys in one read.
 * Blank keys have no copy.
 */
export async function findLocalIds<T extends TableName>(
  table: T,
  column: Column<T>,
  keys: readonly (string | number)[],
  db?: Db,
): Promise<Map<string, number>> {
  const [result] = await enqueueRead({ db }, (user) => {
    const name = columnOf(table, column);
    return attempt(dbOfTable(table, user), [
      {
        // The first copy counts, so it is put in last.
        sql: `SELECT ${name} AS twin, tableID FROM ${table}
        WHERE ${name} != '' AND ${name} IN (SELECT value FROM json_each(?)) ORDER BY tableID DESC`,
        values: [JSON.stringify(keys.map(String))],
      },
    ]);
  });
  return new Map(result?.rows.map(({ twin, tableID }) => [String(twin), Number(tableID)]));
}

/** The newest row of a table; an empty list when there is none. */
export const getLast = <T extends TableName>(table: T): Promise<RowList<T>> =>
  q({ table, order: 'tableID desc' as QuerySpec<T>['order'], limit: 1 });

export async function recordCount(table: TableName): Promise<number> {
  columnOf(table, 'tableID');
  try {
    const [result] = await enqueueRead({ force: true, nowait: true }, (db) =>
      runStatements(dbOfTable(table, db), [{ sql: `SELECT count(*) AS count FROM ${table}` }]),
    );
    return Number(result?.rows[0]?.count ?? 0);
  } catch (cause) {
    throw new Error('Record Count Error', { cause });
  }
}
