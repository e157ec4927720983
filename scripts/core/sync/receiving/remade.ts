import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';
import { dashed } from '#values/text/strings';
import type { Run } from '../engine/run';
import { type ByKey, keyColumn, keyOf, localTable } from './keys';
import type { ReceivedRow, ReceivedTables } from './reply';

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

/** By what an entry or an invoice is like another one of its job. */
const alike = {
  Diary: { what: 'old.dddesc', rule: 'other.dddesc = old.dddesc AND other.dddateiso = old.dddateiso' },
  Custinvh: {
    what: "''",
    rule: `EXISTS (SELECT 1 FROM Custinvd AS own JOIN Custinvd AS theirs ON theirs.ciddesc = own.ciddesc
      WHERE own.ciinv = old.ciinv AND theirs.ciinv = other.ciinv)`,
  },
} as const;

const BOTH =
  'The office has deleted something in which you have worked, and has another one like it:\n\n%1\n\nBoth are there now. Please tell the office which one counts.';

interface Pair {
  old: string;
  other: string;
  what: string;
  job: string;
}

/** Work keeps what the office has deleted. Where that was made anew, only people know which one counts. To be called once the rows are stored. */
export async function tellRemade({ db }: Run, updates: ReceivedTables): Promise<void> {
  for (const [name, { what, rule }] of Object.entries(alike)) {
    const deleted = (updates[name] ?? []).filter((row) => row[syncTables[name]!.status] === 'D' && row.tableID);
    if (!deleted.length) continue;
    const key = keyColumn(name);
    const pairs = await database.qp<Pair>({
      query: `SELECT old.${key} AS old, other.${key} AS other, ${what} AS what, old.rpidnumber AS job
        FROM ${name} AS old JOIN ${name} AS other ON other.rpidnumber = old.rpidnumber AND other.${key} != old.${key} AND ${rule}
        WHERE old.rpidnumber != '' AND old.tableID IN (SELECT value FROM json_each(?))`,
      values: [JSON.stringify(deleted.map(({ tableID }) => Number(tableID)))],
      db,
    });
    if (!pairs.length) continue;
    const text = pairs
      .flatMap(({ old, other, what, job }) => [old, other].map((one) => dashed(one, translate(what), job)))
      .join('\n');
    events.emit('notice', { title: 'Made Twice', text: BOTH, params: text, toOffice: text, isNews: true });
  }
}
