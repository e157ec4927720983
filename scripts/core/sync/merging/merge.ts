import { database, type TableName } from '#database/database';
import { isEntered } from '#database/map/enteredCells';
import type { Taken } from '#database/rows';
import { mergeStamp } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { leftBehind, movedAway } from '#records/diary/movedVisits';
import { isOfMarks } from '#records/items/checks/checkColumns';
import { troubles } from '#records/items/checks/troubles';
import { isVoided } from '#records/items/voided';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { isSame } from '../receiving/keys';
import type { Renumbering } from '../receiving/renumber';
import { gatheredAnew } from './gathered';
import { followQuantities } from './itemQuantities';
import { addedUp, isAddedTo, joinOf } from './joins';
import { add, type Edit, type Edits, heard, isTheirs, readEdits, timeOf } from './memory';
import { overwritten, sentAgain } from './overwritten';
import { ownChange, written } from './ownChange';
import { dayOfWork, finishedByLine, settleTimes } from './visitHours';
import { resultsOf } from './workedOut';

/*
 * A row comes from the office in which cells were changed here that still wait. Whose word each cell then is, docs/sync.md
 * has in a table: `join` decides by it and writes nothing, `write` stores what has come of the row.
 */

type Row = Readonly<Record<string, string>>;

const only = (cells: Row, isWanted: (column: string) => boolean): Row =>
  Object.fromEntries(Object.entries(cells).filter(([column]) => isWanted(column)));

/** Whether somebody has corrected, knowing of it, what the office got without an answer. */
const isCorrected = (table: string, column: string, { kind, gone, stamped }: Edit, received: Row): boolean =>
  !!received[column] &&
  kind !== 'counted' &&
  isEntered(table, column) &&
  (timeOf(received) > Date.parse(gone) || (!!stamped && received.lastupdated === stamped));

/**
 * What was only filled in yields to what a colleague has entered. With a finish or with hours he has said all there is to
 * say of that day: nothing of another's is mixed into it.
 */
function isYielding(received: Row): (column: string) => boolean {
  const isSaid = (column: string) => Number(received[column] ?? '') !== 0;
  const isWhole = ['rcfinish', 'rcact', 'ddfinish'].some(isSaid);
  return (column) => isWhole || isSaid(column);
}

/** A row as it is here and as it comes from the office, and what waits of it. */
interface Pair {
  table: string;
  own: Row;
  received: Record<string, string>;
  edits: Edits;
}

/** Of the edited cells, those in which somebody else has written. */
const colleaguesIn = ({ own, received, edits }: Pair): string[] =>
  [...edits].flatMap(([column, edit]) => (isTheirs(received[column], edit, own[column]) ? column : []));

/** The cells to which both have added. */
function joinedCells({ own, received, edits }: Pair, colleagues: readonly string[]): Row {
  const cells = colleagues.flatMap((column) => {
    const { known, kind } = edits.get(column)!;
    const [here = '', there = ''] = [own[column], received[column]];
    if (kind === 'counted') return [[column, addedUp(here, there, known)]];
    const join = joinOf(column);
    return join ? [[column, join(known[0] ?? '', here, there)]] : [];
  });
  return Object.fromEntries(cells);
}

/** The cell that says whether a check has found the piece. Who has said so, when and where, goes with it. */
const tickOf = (column: string): string => column.replace(/^rcmark(by|date|time|location)(\d+).*/, 'rcmarkoff$2');

const missing: readonly unknown[] = troubles.map(({ letter }) => letter);

/** What a void takes along. */
const ofPiece = ['rcdesc', 'rccube', 'rccubetot'];

/**
 * Whether a cell was changed and put back, so that nobody has said anything there; or misses a piece that a colleague has found,
 * or says what a piece is that he has voided.
 */
function isWithdrawn({ own, received, edits }: Pair, column: string): boolean {
  const { known = [], last } = edits.get(column) ?? {};
  const isPutBack = isSame(own[column], known[0]) && !isSame(own[column], last);
  const isFound = isOfMarks(column) && received[column] === 'Y' && missing.includes(own[column]);
  return isPutBack || isFound || (ofPiece.includes(column) && isVoided(received) && !isVoided(own));
}

/** What was wrong with a piece, as one says who had not heard that the other has found it. */
const foundPiece = ({ own, received }: Pair, colleagues: readonly string[]): Row =>
  Object.fromEntries(
    colleagues.filter(isOfMarks).flatMap((column) => {
      const letters = [own[column], received[column]];
      const trouble = troubles.find(({ letter }) => letters.includes('Y') && letters.includes(letter));
      return trouble ? [[trouble.column, '']] : [];
    }),
  );

/** The edited cells in which the office's word stands. */
function yieldedCells(pair: Pair, colleagues: readonly string[]): string[] {
  const { table, received, edits } = pair;
  const yields = isYielding(received);
  return [...edits].flatMap(([column, edit]) => {
    if (edit.kind === 'filled') return yields(column) ? column : [];
    const said = tickOf(column);
    if (colleagues.includes(said) && isWithdrawn(pair, said)) return column;
    const hasRule = isOfMarks(column) || joinOf(column) || !colleagues.includes(column);
    return !hasRule && isCorrected(table, column, edit, received) ? column : [];
  });
}

interface Joined {
  /** The edited cells in which somebody else has written. */
  colleagues: readonly string[];
  /** The edited cells that don't count for what the office has made of the row. */
  left: readonly string[];
  /** What the row says otherwise than the office's with the edits on it. */
  changes: Row;
}

/** What comes of a row in which two have written. */
function join(pair: Pair, isAnswer: boolean): Joined {
  const { table, own, received, edits } = pair;
  // What answers a change of this device is its own word.
  const colleagues = isAnswer ? [] : colleaguesIn(pair);
  const left = table === 'Diary' ? [...edits.keys()].filter(leftBehind(own, received, [...edits.keys()])) : [];
  const theirs = { ...own, ...Object.fromEntries(left.map((column) => [column, ''])), ...received };
  const yielded = new Set([...yieldedCells(pair, colleagues), ...left]);
  const edited = new Set([...edits.keys()].filter((column) => !yielded.has(column)));

  const laidOver = { ...theirs, ...only(own, (column) => edits.has(column)) };
  const joined = { ...joinedCells(pair, colleagues), ...gatheredAnew(table, own, theirs, edits) };
  const yielding = only(theirs, (column) => yielded.has(column));
  const both = {
    ...laidOver,
    ...joined,
    ...yielding,
    ...foundPiece(pair, colleagues),
    ...dayOfWork(table, own, received, edited),
  };

  const versions = { own, theirs, edited };
  // What the app has counted from the goods, nobody has tapped.
  const entered = new Set([...edited].filter((column) => edits.get(column)?.kind !== 'unasked'));
  const items = { ...versions, both, edited: entered };
  const quantities = table === 'Remcost' ? followQuantities(items, 'rcest' in joined) : {};
  const counted = { ...both, ...quantities };
  const row = { ...counted, ...resultsOf(table, { ...versions, both: counted }) };
  return { colleagues, left, changes: only(row, (column) => row[column] !== laidOver[column]) };
}

/** Writes what has come of a row; what nobody here has entered goes to the office as well. */
function write(run: Run, { table, own, received, edits }: Pair, { colleagues, changes }: Joined): Statement[] {
  const id = Number(own.tableID);
  const others = only(changes, (column) => !edits.has(column));
  // A message that is being written names only what was edited before it.
  if (Object.keys(others).length) run.answer.isCut = true;
  // Who goes on in the other's words, or works out what follows from both, knows of them: the time of the row says so. Ticks
  // and joined texts say it themselves.
  const isKnowing =
    !!Object.keys(others).length || colleagues.some((column) => !isOfMarks(column) && !isAddedTo(column));
  const stamp: Row = isKnowing ? { lastupdated: mergeStamp() } : {};
  return [
    ...heard(table, id, received, colleagues),
    ...ownChange(table, others, id),
    ...written(table, { ...only(changes, (column) => edits.has(column)), ...stamp }, id),
  ];
}

/** Lays a row under what waits of it, and of what was sent under that which a colleague has written over. */
function mergeRow(
  run: Run,
  pair: Pair,
  sent: readonly Taken[],
  isAnswer: boolean,
  notices: Incoming['notices'],
): Statement[] {
  const { own, received } = pair;
  const lost = overwritten(sent, own, received);
  const edits = new Map(pair.edits);
  for (const change of lost) add(edits, change);
  if (!edits.size) return [];
  const joined = join({ ...pair, edits }, isAnswer);
  const statements = write(run, { ...pair, edits }, joined);
  if (joined.left.some((column) => !column.startsWith('ddcompleted')))
    notices.push(movedAway(own, received, joined.left));
  if (!lost.length) return statements;
  run.answer.isCut = true;
  // What waits again stays as it is here.
  for (const column of lost.flatMap(({ sdata }) => sdata.split(','))) delete received[column];
  return [...sentAgain(lost), ...statements];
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
      const waiting = edits.get(stored.tableID) ?? new Map<string, Edit>();
      if (finished) settleTimes(waiting, finished.has(own.ddid));
      const pair = { table, own, received: theirs, edits: waiting };
      const isAnswer = answering.has(theirs);
      const sent = isAnswer ? [] : met.filter(({ sid }) => Number(sid) === stored.tableID);
      // A row that can't be joined holds up no other, and nothing that waits. What was changed in it here stands.
      try {
        statements.push(...mergeRow(run, pair, sent, isAnswer, notices));
      } catch (error) {
        database.err('Sync')(error);
      }
    }
  }
  return statements;
}
