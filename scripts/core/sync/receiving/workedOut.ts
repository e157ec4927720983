import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { workedHours } from '#values/time/hours';
import { product } from '#values/units';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';
import { ownChange } from './ownChange';

/*
 * Hours, totals and amounts follow from other cells of their row. When a colleague has changed one of these and the
 * user another, neither phone has worked out the result for both.
 */

type Row = Record<string, unknown>;

interface Rule {
  result: string;
  from: readonly string[];
  /** Nothing when one of the cells says nothing. */
  work(...cells: string[]): string | undefined;
}

const hours = (result: string, ...from: string[]): Rule => ({
  result,
  from,
  work: (start = '', finish = '', breaks = '') => workedHours(start, finish, breaks)?.toString(),
});

const times = (result: string, ...from: string[]): Rule => ({
  result,
  from,
  work: (each, quantity) => product(each, quantity, 2),
});

const rules: Readonly<Record<string, readonly Rule[]>> = {
  Remcost: [
    hours('rcact', 'rcstart', 'rcfinish', 'rcbreaks'),
    times('rccubetot', 'rccube', 'rcest'),
    times('rckgstotal', 'rckgs', 'rcest'),
    times('rclbstotal', 'rclbs', 'rcest'),
  ],
  Diary: [hours('ddhoursact', 'ddtime', 'ddfinish', 'ddbreak')],
  Custinvd: [times('cidvalue', 'cidrate', 'cidqty'), times('cidtax', 'cidratetax', 'cidqty')],
  Costs: [
    times('costspriceest', 'costspricerate', 'costsqtyest'),
    times('costspricetax', 'costspriceratetax', 'costsqtyest'),
  ],
};

const concerns = ({ result, from }: Rule, columns: readonly string[]): boolean =>
  [result, ...from].some((column) => columns.includes(column));

/** Whether something follows from these columns, or is worked out itself. */
export const isWorkedOut = (table: string, columns: readonly string[]): boolean =>
  !!rules[table]?.some((rule) => concerns(rule, columns));

const isClose = (one: unknown, other: unknown): boolean => Math.abs(Number(one) - Number(other)) < 0.006;

/** The results that follow from the row as it is now. What somebody has entered against the rule stays. */
function followed(table: string, own: Row, received: Row, edited: readonly string[]): Record<string, string> {
  const theirs = { ...own, ...received };
  const both = { ...theirs, ...Object.fromEntries(edited.map((column) => [column, own[column]])) };
  const news = rules[table]!.filter((rule) => concerns(rule, edited)).flatMap(({ result, from, work }) => {
    const source = edited.includes(result) ? own : theirs;
    const [before, now] = [source, both].map((row) => work(...from.map((column) => String(row[column] ?? ''))));
    if (before === undefined || now === undefined || before === now || !isClose(before, source[result])) return [];
    return [[result, now]];
  });
  return Object.fromEntries(news);
}

/** For the transaction that lays the received rows under the edits that still wait. */
export async function workOutAnew({ db, answer }: Run, { set, settled }: Incoming): Promise<Statement[]> {
  const statements: Statement[] = [];
  for (const table of Object.keys(rules)) {
    const received = new Map((set[table] ?? []).flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
    if (!received.size) continue;
    const rows = await database.qp<Row & { edited: string }>({
      query: `SELECT ${table}.*, waiting.edited FROM ${table} JOIN (
          SELECT CAST(sid AS INTEGER) AS id, group_concat(sdata) AS edited FROM Sync WHERE stable = ?1 AND sstatus = 'M'
          AND sdata != '' AND tableID NOT IN (SELECT value FROM json_each(?2)) GROUP BY sid) AS waiting
        ON waiting.id = ${table}.tableID WHERE waiting.id IN (SELECT value FROM json_each(?3))`,
      values: [table, JSON.stringify(settled), JSON.stringify([...received.keys()])],
      db,
    });
    for (const { edited, ...own } of rows) {
      const id = Number(own.tableID);
      statements.push(...ownChange(table, followed(table, own, received.get(id)!, edited.split(',')), id));
    }
  }
  // A message that is being written names only what was edited before it.
  if (statements.length) answer.isCut = true;
  return statements;
}
