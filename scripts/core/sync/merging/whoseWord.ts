import { isEntered } from '#database/map/enteredCells';
import { leftBehind } from '#records/diary/movedVisits';
import { isLetter, isOfMarks } from '#records/items/checks/checkColumns';
import { troubles } from '#records/items/checks/troubles';
import { isVoided } from '#records/items/voided';
import { amount, cents } from '#values/money';
import { isSame } from '../receiving/keys';
import { gatheredAnew } from './gathered';
import { followQuantities } from './itemQuantities';
import { addedUp, joinOf } from './joins';
import { type Edit, type Edits, isTheirs, timeOf } from './memory';
import { dayOfWork } from './visitHours';
import { resultsOf } from './workedOut';

/*
 * A row comes from the office in which cells were changed here that still wait. Whose word each cell then is, docs/sync.md has
 * in a table; here it is decided, and nothing is written.
 */

export type Row = Readonly<Record<string, string>>;

export const only = (cells: Row, isWanted: (column: string) => boolean): Row =>
  Object.fromEntries(Object.entries(cells).filter(([column]) => isWanted(column)));

/** Whether somebody has corrected, knowing of it, what the office got without an answer. */
const isCorrected = (table: string, column: string, { kind, gone }: Edit, received: Row): boolean =>
  !!received[column] && kind !== 'counted' && isEntered(table, column) && timeOf(received) > Date.parse(gone);

/**
 * What was only filled in yields to what a colleague has entered. With a finish or with hours he has said all there is to
 * say of that day: nothing of another's is mixed into it.
 */
function isYielding({ own, received, edits }: Pair): (column: string) => boolean {
  const isSaid = (column: string) => Number(received[column] ?? '') !== 0;
  const isKnown = (column: string) => isSame(received[column], edits.get(column)?.known[0] ?? own[column]);
  const isWhole = ['rcfinish', 'rcact', 'ddfinish'].some((column) => isSaid(column) && !isKnown(column));
  return (column) => isWhole || isSaid(column);
}

/** A row as it is here and as it comes from the office, and what waits of it. */
export interface Pair {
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
  const joined = Object.fromEntries(cells);
  // An answer that is a text stands in both cells.
  const isText = 'racomments' in joined && [own, received].every((row) => isSame(row.raanswer, row.racomments));
  return isText ? { ...joined, raanswer: joined.racomments } : joined;
}

/** The cell that says whether a check has found the piece. Who has said so, when and where, goes with it. */
export const tickOf = (column: string): string =>
  column
    .replace(/^rcmark(by|date|time|location)(\d+).*/, 'rcmarkoff$2')
    .replace(/^cl(check(by|location|name)|date|ddtime)$/, 'clcheckedoff');

const missing: readonly unknown[] = troubles.map(({ letter }) => letter);

/** Whether the check has found the piece in one of the rows, and misses it in the other. */
export const isFoundIn = (one: Row, other: Row, column: string): boolean =>
  isLetter(column) && one[column] === 'Y' && missing.includes(other[column]);

/** What a void takes along. */
const ofPiece = ['rcdesc', 'rccube', 'rccubetot'];

/**
 * The cell by which a price is told. The tax that is in a rate goes with it, unless both say the same figure: that may be one
 * price without tax, and a lower one with it.
 */
export function priceOf(column: string, own: Row, theirs: Row): string {
  const rate = column.replace(/^(cid|costsprice)ratetax$/, '$1rate');
  return isSame(theirs[rate], own[rate]) ? column : rate;
}

/** Whether only the tax that is in a rate was changed, and the price has stayed. */
export function isOnlyTaxed({ own, edits }: Pick<Pair, 'own' | 'edits'>, column: string): boolean {
  if (!/^(cid|costsprice)rate$/.test(column)) return false;
  const cells = [column, `${column}tax`];
  const before = cells.map((name) => edits.get(name)?.known[0] ?? own[name]);
  const [now, then] = [cells.map((name) => own[name]), before].map(([rate, tax]) => amount(rate).minus(cents(tax)));
  return now!.eq(then!);
}

/**
 * Whether nobody here has said anything against the colleague: the cell was changed and put back; it misses a piece that he has
 * found, or only says that it is there again; it says what a piece is that he has voided; or it taxes anew what he has given
 * another price.
 */
function isWithdrawn(pair: Pair, column: string): boolean {
  const { own, received, edits } = pair;
  const { known = [], last } = edits.get(column) ?? {};
  const isPutBack = isSame(own[column], known[0]) && !isSame(own[column], last);
  const isFound = [own, { [column]: known[0] ?? '' }].some((row) => isFoundIn(received, row, column));
  const isVoidedThere = ofPiece.includes(column) && isVoided(received) && !isVoided(own);
  return isPutBack || isFound || isVoidedThere || isOnlyTaxed(pair, column);
}

/** What was wrong with a piece, as one says who had not heard that the other has found it. */
export const foundPiece = ({ own, received }: Pair, colleagues: readonly string[], yielded: ReadonlySet<string>): Row =>
  Object.fromEntries(
    colleagues.flatMap((column) => {
      const [stands, other] = yielded.has(column) ? [received, own] : [own, received];
      const trouble = isFoundIn(stands, other, column) && troubles.find(({ letter }) => letter === other[column]);
      return trouble ? [[trouble.column, '']] : [];
    }),
  );

/** The edited cells in which the office's word stands. */
function yieldedCells(pair: Pair, colleagues: readonly string[]): string[] {
  const { table, own, received, edits } = pair;
  const yields = isYielding(pair);
  return [...edits.keys()].filter((name) => {
    const column = priceOf(name, own, received);
    const edit = edits.get(column);
    // Where the rate has stayed, its tax says nothing new.
    if (!edit) return true;
    if (edit.kind === 'filled') return yields(column);
    const said = tickOf(column);
    if (colleagues.includes(said) && isWithdrawn(pair, said)) return true;
    const hasRule = isOfMarks(column) || isLetter(said) || joinOf(column) || !colleagues.includes(column);
    return !hasRule && isCorrected(table, column, edit, received);
  });
}

export interface Joined {
  /** The edited cells in which somebody else has written. */
  colleagues: readonly string[];
  /** The edited cells that don't count for what the office has made of the row. */
  left: readonly string[];
  /** What the row says otherwise than the office's with the edits on it. */
  changes: Row;
  /** What follows for its piece, where the row is a visit's check of one. */
  piece: Row;
}

/** What comes of a row in which two have written. */
export function join(pair: Pair, isAnswer: boolean): Joined {
  const { table, own, received, edits } = pair;
  // What answers a change of this device is its own word.
  const colleagues = isAnswer ? [] : colleaguesIn(pair);
  const left = table === 'Diary' ? [...edits.keys()].filter(leftBehind(own, received, [...edits.keys()])) : [];
  const theirs = { ...own, ...Object.fromEntries(left.map((column) => [column, ''])), ...received };
  const yielded = new Set([...yieldedCells(pair, colleagues), ...left]);
  const edited = new Set([...edits.keys()].filter((column) => !yielded.has(column)));

  const found = foundPiece(pair, colleagues, yielded);
  const laidOver = { ...theirs, ...only(own, (column) => edits.has(column)) };
  const joined = { ...joinedCells(pair, colleagues), ...gatheredAnew(table, own, theirs, edits) };
  const yielding = only(theirs, (column) => yielded.has(column));
  const both = {
    ...laidOver,
    ...joined,
    ...yielding,
    ...(table === 'Remcost' && found),
    ...dayOfWork(table, own, received, edited),
  };

  const versions = { own, theirs, edited };
  // What the app has counted from the goods, nobody has tapped.
  const entered = new Set([...edited].filter((column) => edits.get(column)?.kind !== 'unasked'));
  const items = { ...versions, both, edited: entered };
  const quantities = table === 'Remcost' ? followQuantities(items, 'rcest' in joined) : {};
  const counted = { ...both, ...quantities };
  const row = { ...counted, ...resultsOf(table, { ...versions, both: counted }) };
  const changes = only(row, (column) => row[column] !== laidOver[column]);
  return { colleagues, left, changes, piece: table === 'Claimentity' ? found : {} };
}
