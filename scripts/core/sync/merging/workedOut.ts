import { database, type TableName } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { leftBehind, movedAway } from '#records/diary/movedVisits';
import { workedHours } from '#values/time/hours';
import { product } from '#values/units';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import { addUp, countFrom } from './counts';
import { followQuantities, type Versions } from './itemQuantities';
import { joinedAnew } from './joined';
import { ownChange, written } from './ownChange';
import { type Edits, readEdits } from './ownEdits';
import { dayOfWork } from './visitHours';

/*
 * Hours, totals and amounts follow from other cells of their row. When a colleague has changed one of these and the
 * user another, neither phone has worked out the result for both.
 */

type Row = Readonly<Record<string, string>>;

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
  // Nothing follows, but the answers of several phones are joined.
  Rating: [],
};

const concerns = ({ result, from }: Rule, columns: ReadonlySet<string>): boolean =>
  [result, ...from].some((column) => columns.has(column));

/** Whether something follows from these columns, or is worked out itself. */
export const isWorkedOut = (table: string, columns: readonly string[]): boolean =>
  !!rules[table]?.some((rule) => concerns(rule, new Set(columns)));

const isClose = (one: unknown, other: unknown): boolean => Math.abs(Number(one) - Number(other)) < 0.006;

const only = (cells: Row, isWanted: (column: string) => boolean): Row =>
  Object.fromEntries(Object.entries(cells).filter(([column]) => isWanted(column)));

/** The results that follow from the row as it is now. What somebody has entered against the rule stays. */
const results = (table: string, { own, theirs, both, edited }: Versions): Row =>
  Object.fromEntries(
    rules[table]!.filter((rule) => concerns(rule, edited)).flatMap(({ result, from, work }) => {
      const source = edited.has(result) ? own : theirs;
      const [before, now] = [source, both].map((row) => work(...from.map((column) => row[column] ?? '')));
      if (before === undefined || now === undefined || before === now || !isClose(before, source[result])) return [];
      return [[result, now]];
    }),
  );

/**
 * What was only filled in yields to what a colleague has entered. With a finish or with hours he has said all there is to
 * say of that day: nothing of another's is mixed into it.
 */
function yielding(filled: ReadonlySet<string>, received: Row): ReadonlySet<string> {
  const isSaid = (column: string) => Number(received[column] ?? '') !== 0;
  const isWhole = ['rcfinish', 'rcact', 'ddfinish'].some(isSaid);
  return new Set([...filled].filter((column) => isWhole || isSaid(column)));
}

/** What becomes of a row that was changed here and by others, where it is neither what he nor what they have written. */
function merge(
  run: Run,
  table: string,
  own: Row,
  received: Row,
  { edited, counts, filled, joined }: Edits,
  left: readonly string[],
): Statement[] {
  const id = Number(own.tableID);
  const isOwn = (column: string) => edited.has(column);
  const silent = Object.fromEntries(left.map((column) => [column, '']));
  const theirs = { ...own, ...silent, ...received };
  const sums = { ...addUp(own, received, counts), ...joinedAnew(table, own, theirs, joined) };
  const stored = { ...theirs, ...only(own, isOwn) };
  const yielded = new Set([...yielding(filled, received), ...left]);
  const entered = new Set([...edited].filter((column) => !yielded.has(column)));
  const laidUnder = { ...only(theirs, (column) => yielded.has(column)), ...dayOfWork(table, own, received, entered) };
  const versions = { own, theirs, both: { ...stored, ...sums, ...laidUnder }, edited: entered };
  const quantities = table === 'Remcost' ? followQuantities(versions, 'rcest' in sums) : {};
  const both = { ...versions.both, ...quantities };
  const merged = { ...both, ...results(table, { ...versions, both }) };
  const news = only(merged, (column) => merged[column] !== stored[column]);
  const others = ownChange(
    table,
    only(news, (column) => !isOwn(column)),
    id,
  );
  // A message that is being written names only what was edited before it.
  if (others.length) run.answer.isCut = true;
  return [...countFrom(table, id, Object.keys(sums), received), ...others, ...written(table, only(news, isOwn), id)];
}

/** For the transaction that lays the received rows under the edits that still wait. */
export async function workOutAnew(
  run: Run,
  { set, settled, notices }: Incoming,
  renumbered: readonly Renumbering[],
): Promise<Statement[]> {
  const numbers = new Map<string | undefined, string>(renumbered.map(({ from, to }) => [from, to]));
  const statements: Statement[] = [];
  for (const table of Object.keys(rules)) {
    const received = new Map((set[table] ?? []).flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
    const edits = received.size ? await readEdits(run, table, received.keys(), settled) : new Map<number, Edits>();
    if (!edits.size) continue;
    const conditions = [{ name: 'tableID', op: 'in', val: [...edits.keys()] }] as const;
    for (const stored of await database.q({ table: table as TableName, conditions, db: run.db })) {
      const before = stored as object as Row;
      const own = { ...before, rpidnumber: numbers.get(before.rpidnumber) ?? before.rpidnumber ?? '' };
      const [theirs, edit] = [received.get(stored.tableID) as Row, edits.get(stored.tableID)!];
      const edited = [...edit.edited];
      const left = table === 'Diary' ? edited.filter(leftBehind(own, theirs, edited)) : [];
      if (left.length) notices.push(movedAway(own, theirs, left));
      statements.push(...merge(run, table, own, theirs, edit, left));
    }
  }
  return statements;
}
