import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { events } from '#session/events';
import { portionOf } from './packing/parts';
import { pieceCount } from './pieceCount';
import { remcostTable } from './remcostTable';

/*
 * Who takes back a split may not know yet that a colleague has worked with a part. That part comes back with his work:
 * then the piece is in parts again.
 */

export const STAYS = '%1 stays: it has been worked with since.';
const TWICE = '%1 is still there after the Undo. Check that nothing is listed twice.';

type Change = Partial<Remcost>;

interface Undone {
  /** The piece that is whole again, by its keys: the office may not have numbered it yet. */
  riid: string;
  rcunique: string;
  /** What it is called as a part. */
  rcdesc: string;
  /** What the Undo has written to it. */
  whole: Change;
  /** How many pieces all parts were. */
  pieces: number;
  /** The marks of those that have gone. */
  parts: readonly string[];
}

/** Long before there are more, nobody can come with work in the first. */
const MOST = 20;

const key = (): string => `undoneSplits/${current.sync.username}`;
const noted = (): Undone[] => JSON.parse(storage.get(key()) ?? '[]');

/** To be told the parts as they are, that which becomes the whole first, and what makes it whole. */
export function noteUndone([first, ...others]: readonly Remcost[], whole: Change): void {
  if (!first || !others.length) return;
  const { riid, rcunique, rcdesc } = first;
  const pieces = [first, ...others].reduce((sum, part) => sum + pieceCount(part), 0);
  const undone: Undone = { riid, rcunique, rcdesc, whole, pieces, parts: others.map((part) => part.rcunique) };
  storage.set(key(), JSON.stringify([...noted(), undone].slice(-MOST)));
}

const withMark = (marks: readonly string[]) =>
  remcostTable.get([{ name: 'rcunique', op: 'in', val: marks.filter(Boolean) }]);

/** An office may write a figure in its own way. */
export const holds = (piece: Remcost, whole: Change): boolean =>
  Object.entries(whole).every(([column, value]) => {
    const now = piece[column as keyof Remcost];
    return now === value || Number(now) === Number(value);
  });

/** Answers whether a part has come back. What the user has made of the whole since stands: then he is told of the part. */
async function splitAgain({ riid, rcunique, rcdesc, whole, pieces, parts }: Undone): Promise<boolean> {
  const returned = await withMark(parts);
  const [part] = returned;
  if (!part) return false;
  const [piece] = Number(riid) ? await remcostTable.get({ riid }) : await withMark([rcunique]);
  const isAsLeft = !!piece && holds(piece, whole);
  if (isAsLeft) {
    const gone = returned.reduce((sum, one) => sum + pieceCount(one), 0);
    const portion = { from: 0, to: Math.max(1, pieces - gone), all: pieces };
    await remcostTable.save({ ...portionOf(piece, portion), rcdesc, tableID: piece.tableID });
  }
  events.emit('notice', { title: 'Undo', text: isAsLeft ? STAYS : TWICE, params: part.rcdesc });
  return true;
}

/** After anything has come from the office. */
export async function followReturned(): Promise<void> {
  for (const undone of noted()) {
    if (!(await splitAgain(undone))) continue;
    const left = noted().filter(({ parts }) => parts[0] !== undone.parts[0]);
    storage.set(key(), JSON.stringify(left));
  }
}
