import { database, type TableName } from '#database/database';
import { isEntered } from '#database/map/enteredCells';
import type { Taken } from '#database/rows';
import { mergeStamp } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { leftBehind, movedAway } from '#records/diary/movedVisits';
import { isOfMarks } from '#records/items/checks/checkColumns';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import { gatheredAnew } from './gathered';
import { followQuantities } from './itemQuantities';
import { addedUp, joinOf } from './joins';
import { add, type Edit, type Edits, heard, isTheirs, readEdits, timeOf } from './memory';
import { overwritten, sentAgain } from './overwritten';
import { ownChange, written } from './ownChange';
import { dayOfWork, finishedByLine, settleTimes } from './visitHours';
import { resultsOf } from './workedOut';

/*
 * A row comes from the office in which cells were changed here that still wait. Where the office says what this device
 * knew, its own cell stands; where the cell was not touched here, the office's does. Where both have changed it, it goes by
 * the kind of cell: a count adds up, a list is joined, what was only filled in yields, of all others the last word stands.
 * What follows from other cells is then worked out anew.
 */

type Row = Readonly<Record<string, string>>;

const only = (cells: Row, isWanted: (column: string) => boolean): Row =>
  Object.fromEntries(Object.entries(cells).filter(([column]) => isWanted(column)));

/** Whether somebody has corrected, knowing of it, what the office got without an answer. */
const isCorrected = (table: string, column: string, { kind, gone }: Edit, received: Row): boolean =>
  !!received[column] && kind !== 'counted' && isEntered(table, column) && timeOf(received) > Date.parse(gone);

/**
 * What was only filled in yields to what a colleague has entered. With a finish or with hours he has said all there is to
 * say of that day: nothing of another's is mixed into it.
 */
function isYielding(received: Row): (column: string) => boolean {
  const isSaid = (column: string) => Number(received[column] ?? '') !== 0;
  const isWhole = ['rcfinish', 'rcact', 'ddfinish'].some(isSaid);
  return (column) => isWhole || isSaid(column);
}

interface Change {
  table: string;
  own: Row;
  received: Row;
  edits: Edits;
  /** The edited cells in which somebody else has written. */
  colleagues: readonly string[];
}

/** What a cell said, as it is here, and as the office has it. */
const textsOf = ({ own, received, edits }: Change, column: string): [string, string, string] => [
  edits.get(column)!.known[0] ?? '',
  own[column] ?? '',
  received[column] ?? '',
];

/** The cells to which both have added. */
function joinedCells(change: Change): Row {
  const cells = change.colleagues.flatMap((column) => {
    const { known, kind } = change.edits.get(column)!;
    const texts = textsOf(change, column);
    const join = joinOf(column);
    if (kind === 'counted') return [[column, addedUp(texts[1], texts[2], known)]];
    return join ? [[column, join(...texts)]] : [];
  });
  return Object.fromEntries(cells);
}

/** The edited cells in which the office's word stands. */
function yieldedCells({ table, received, edits, colleagues }: Change): string[] {
  const yields = isYielding(received);
  return [...edits].flatMap(([column, edit]) => {
    if (edit.kind === 'filled') return yields(column) ? column : [];
    const hasRule = isOfMarks(column) || joinOf(column) || !colleagues.includes(column);
    return !hasRule && isCorrected(table, column, edit, received) ? column : [];
  });
}

/** `left` are the cells that don't count for what the office has made of the row. */
function merge(run: Run, change: Change, left: readonly string[]): Statement[] {
  const { table, own, received, edits, colleagues } = change;
  const id = Number(own.tableID);
  const isOwn = (column: string) => edits.has(column);
  const theirs = { ...own, ...Object.fromEntries(left.map((column) => [column, ''])), ...received };
  const sums = { ...joinedCells(change), ...gatheredAnew(table, own, theirs, edits) };
  const stored = { ...theirs, ...only(own, isOwn) };
  const yielded = new Set([...yieldedCells(change), ...left]);
  const edited = new Set([...edits.keys()].filter((column) => !yielded.has(column)));
  const laidUnder = { ...only(theirs, (column) => yielded.has(column)), ...dayOfWork(table, own, received, edited) };
  const versions = { own, theirs, both: { ...stored, ...sums, ...laidUnder }, edited };
  const quantities = table === 'Remcost' ? followQuantities(versions, 'rcest' in sums) : {};
  const both = { ...versions.both, ...quantities };
  const merged = { ...both, ...resultsOf(table, { ...versions, both }) };
  const changed = only(merged, (column) => merged[column] !== stored[column]);
  const others = ownChange(
    table,
    only(changed, (column) => !isOwn(column)),
    id,
  );
  // A message that is being written names only what was edited before it.
  if (others.length) run.answer.isCut = true;
  // Who goes on in the other's words knows of them: the time of the row says so. Ticks and joined texts say it themselves.
  const isKnowing = colleagues.some((column) => !isOfMarks(column) && !joinOf(column));
  const stamp: Row = isKnowing ? { lastupdated: mergeStamp() } : {};
  return [
    ...heard(table, id, received, colleagues),
    ...others,
    ...written(table, { ...only(changed, isOwn), ...stamp }, id),
  ];
}

type Pair = Pick<Change, 'table' | 'own' | 'received' | 'edits'>;

/** Lays one row under its edits; the notices say what somebody loses by it. */
function mergeRow(run: Run, pair: Pair, isAnswer: boolean, notices: Incoming['notices']): Statement[] {
  const { table, own, received, edits } = pair;
  const columns = [...edits.keys()];
  // What answers a change of this device is its own word.
  const colleagues = isAnswer
    ? []
    : columns.filter((column) => isTheirs(received[column], edits.get(column)!, own[column]));
  const change = { ...pair, colleagues };
  const left = table === 'Diary' ? columns.filter(leftBehind(own, received, columns)) : [];
  if (left.length) notices.push(movedAway(own, received, left));
  return merge(run, change, left);
}

/**
 * For the transaction that lays the received rows of these tables under the edits that still wait, and under those of the
 * `taken` ones that a colleague has written over.
 */
export async function mergeRows(
  run: Run,
  { set, settled, notices, answers, returned }: Incoming,
  renumbered: readonly Renumbering[],
  taken: readonly Taken[],
  isWanted: (table: string) => boolean,
): Promise<Statement[]> {
  const numbers = new Map<string | undefined, string>(renumbered.map(({ from, to }) => [from, to]));
  const answering = new Set<unknown>(Object.values(answers).flat());
  const statements: Statement[] = [];
  for (const [table, rows] of Object.entries(set).filter(([name]) => isWanted(name))) {
    const received = new Map(rows.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
    const edits = received.size ? await readEdits(run, table, new Set(received.keys()), settled) : new Map();
    const met = taken.filter(({ stable, sid }) => stable === table && received.has(Number(sid)));
    const val = [...new Set([...edits.keys(), ...met.map(({ sid }) => Number(sid))])];
    if (!val.length) continue;
    const finished = table === 'Diary' ? await finishedByLine(run, set) : undefined;
    const conditions = [{ name: 'tableID', op: 'in', val }] as const;
    // What was deleted here and comes back is not stored yet.
    const back = (returned[table] ?? []).map(({ tableID, before }) => ({ ...before, tableID }));
    for (const stored of [...(await database.q({ table: table as TableName, conditions, db: run.db })), ...back]) {
      const before = stored as object as Row;
      const own: Row = { ...before, rpidnumber: numbers.get(before.rpidnumber) ?? before.rpidnumber ?? '' };
      const theirs = received.get(stored.tableID) as Record<string, string>;
      const isAnswer = answering.has(theirs);
      const sent = isAnswer ? [] : met.filter(({ sid }) => Number(sid) === stored.tableID);
      const lost = overwritten(sent, own, theirs);
      if (lost.length) {
        statements.push(...sentAgain(lost));
        run.answer.isCut = true;
      }
      const edit = new Map<string, Edit>(edits.get(stored.tableID));
      for (const change of lost) add(edit, change);
      if (finished) settleTimes(edit, finished.has(own.ddid));
      if (edit.size)
        statements.push(...mergeRow(run, { table, own, received: theirs, edits: edit }, isAnswer, notices));
      // What waits again stays as it is here.
      for (const column of lost.flatMap(({ sdata }) => sdata.split(','))) delete theirs[column];
    }
  }
  return statements;
}
