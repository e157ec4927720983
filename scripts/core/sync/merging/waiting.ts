import { database, type TableName, type Tables } from '#database/database';
import type { Run } from '../engine/run';

/** A row of this device, with what of it waits to be sent. */
export type Waiting<R> = R & {
  /** The office has not had it yet. */
  isNew: 0 | 1;
  /** The columns that were changed, with commas between; "*" stands for all. */
  given: string;
};

/** The rows that fulfil a condition in SQL, which may ask for `isNew` too. */
export const readWaiting = <T extends TableName, C extends keyof Tables[T] & string>(
  { db }: Run,
  table: T,
  columns: readonly C[],
  condition: string,
  values: readonly string[] = [],
): Promise<Waiting<Pick<Tables[T], C>>[]> =>
  database.qp({
    query: `SELECT ${columns}, coalesce(isNew, 0) AS isNew, coalesce(given, '') AS given FROM ${table}
      LEFT JOIN (SELECT CAST(sid AS INTEGER) AS id, max(sstatus = 'A') AS isNew,
        group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS given
        FROM Sync WHERE stable = '${table}' GROUP BY sid) ON id = tableID
      WHERE ${condition}`,
    values: [...values],
    db,
  });
