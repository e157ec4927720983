import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { groupBy } from '#values/lists';
import type { Run } from '../engine/run';
import { type ByKey, keyColumn, keyOf, localTable } from './keys';
import type { ReceivedRow } from './reply';

/*
 * An office may make a record anew instead of changing it: then the old one comes as deleted, and another one has a key that
 * nobody knows here. What is done here in the old one must not stand beside the new one.
 */

interface Old {
  tableID: number;
  mark: string;
  key: string;
}

/** What names a piece by its key. Of the ticks of a visit, the office has its own: only those that wait follow. */
const follow = (from: string, to: string): Statement[] => [
  { sql: 'UPDATE File SET fimref = ? WHERE fimref = ?', values: [to, from] },
  { sql: 'UPDATE Rating SET riid = ? WHERE riid = ?', values: [to, from] },
  {
    sql: `UPDATE Claimentity SET clcustid = ?1, clcompositeid = ?1 || substr(clcompositeid, length(?2) + 1)
      WHERE clcustid = ?2 AND tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Claimentity')`,
    values: [to, from],
  },
];

interface Joined {
  /** The deletions that mean nothing any more. */
  settled: ReadonlySet<ReceivedRow>;
  statements: Statement[];
}

/** A new row with the mark of a deleted one is the same, and gets its row id. A mark that two of them bear names neither. */
export async function joinRemade(
  { db }: Run,
  name: string,
  rows: readonly ReceivedRow[],
  strangers: readonly ReceivedRow[],
  copies: ByKey<number>,
): Promise<Joined> {
  const { unique, status } = syncTables[name]!;
  const deleted = new Map(rows.flatMap((row) => (row[status] === 'D' ? [[copies.find(row), row] as const] : [])));
  const settled = new Set<ReceivedRow>();
  const statements: Statement[] = [];
  if (!unique || !deleted.size || !strangers.length) return { settled, statements };
  const marked = groupBy(strangers, (row) => String(row[unique] ?? ''));
  const old = await database.qp<Old>({
    query: `SELECT tableID, ${unique} AS mark, ${keyColumn(name)} AS key FROM ${localTable(name)}
      WHERE ${unique} != '' AND tableID IN (SELECT value FROM json_each(?)) GROUP BY ${unique} HAVING count(*) = 1`,
    values: [JSON.stringify([...deleted.keys()].flatMap((id) => id ?? []))],
    db,
  });
  for (const { tableID, mark, key } of old) {
    const [row, other] = marked.get(mark) ?? [];
    if (!row || other) continue;
    row.tableID = tableID;
    settled.add(deleted.get(tableID)!);
    if (name === 'Reminvent') statements.push(...follow(key, keyOf(name, row)));
  }
  return { settled, statements };
}
