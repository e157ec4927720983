import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import { isCounted, isUnknown } from '#records/items/standIns';
import { isYes } from '#session/codes';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { readWaiting, type Waiting } from './waiting';

const fields = ['tableID', 'rpidnumber', 'rcno', 'rcbarcode', 'rcto', 'rclot', 'rctag', 'rcdesc', 'inid'] as const;

type Piece = Pick<Remcost, (typeof fields)[number]>;

/** What is given to one piece only. */
interface Label {
  column: 'rcno' | 'rcbarcode';
  isGiven(piece: Piece): boolean;
  /** The same for two pieces that can't be told apart by it. */
  keyOf(piece: Piece): string;
}

const labels: readonly Label[] = [
  {
    column: 'rcno',
    /** Where pieces go by barcodes of their own, that is what sticks on them. */
    isGiven: ({ rcno, rcbarcode }) => Number(rcno) > 0 && !(rcbarcode && isYes('UseBarcodeField')),
    /** Within a lot, the job, or what goes to the destination. */
    keyOf: ({ rpidnumber, rcno, rcto, rclot, rctag }) =>
      JSON.stringify([rpidnumber, rcno, ...(rclot && rctag ? [rclot, rctag] : isUniqueInJob() ? [] : [rcto])]),
  },
  {
    column: 'rcbarcode',
    isGiven: ({ rcbarcode }) => !!rcbarcode,
    keyOf: ({ rpidnumber, rcbarcode }) => JSON.stringify([rpidnumber, rcbarcode]),
  },
];

/** Two people have counted the same piece. */
const areOne = (piece: Piece, other: Piece): boolean =>
  isCounted(piece) && isCounted(other) && piece.rcto === other.rcto;

interface Pair {
  piece: Piece;
  /** The one of this device. */
  other: Piece;
  label: Label;
}

/** The received pieces that bear a label which waits here to be sent with another one. */
function pairsOf(received: readonly Piece[], waiting: readonly Waiting<Piece>[], label: Label): Pair[] {
  const isWaiting = ({ given }: Waiting<Piece>) => given.split(',').some((one) => one === '*' || one === label.column);
  const own = new Map(waiting.filter(isWaiting).map((piece) => [piece.tableID, piece]));
  const known = new Map([...own.values()].filter(label.isGiven).map((piece) => [label.keyOf(piece), piece]));
  return received.flatMap((piece) => {
    const other = label.isGiven(piece) && known.get(label.keyOf(piece));
    // A label that was given here and waits to be sent stays, whatever the office still has.
    return other && !own.has(Number(piece.tableID)) && !areOne(piece, other) ? { piece, other, label } : [];
  });
}

/**
 * The numbers and barcodes that colleagues have put on other pieces than this device, each with its pieces. Both labels
 * stick on goods already, so nobody else can put it right; and only he whose label the office gets later is asked to, or
 * both would. To be asked before the rows are stored.
 */
export async function findDoubledNumbers(run: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const isPiece = "given != '' AND rcinvent = 'Y' AND rcactuals = 'A'";
  const waiting = Remcost.length ? await readWaiting(run, 'Remcost', fields, isPiece) : [];
  if (!waiting.length) return [];
  const received = Remcost.filter((row) => row.rcinvent === 'Y' && row.rcactuals === 'A') as unknown as Piece[];
  // A line that was made for a label of which no piece was known is no other piece.
  const [theirs, own] = [received.filter((piece) => !isUnknown(piece)), waiting.filter((piece) => !isUnknown(piece))];
  const pairs = labels.flatMap((label) => pairsOf(theirs, own, label));
  const val = pairs.flatMap(({ piece }) => Number(piece.tableID) || []);
  const copies = val.length
    ? await database.q({ table: 'Remcost', fields, conditions: [{ name: 'tableID', op: 'in', val }], db: run.db })
    : [];
  // Who has read of a pair does so once, whatever else changes in it.
  const isNews = ({ piece, label }: Pair) =>
    !copies.some((copy) => copy.tableID === Number(piece.tableID) && label.keyOf(copy) === label.keyOf(piece));
  const told = new Map(
    pairs
      .filter(isNews)
      .toReversed()
      .map((pair) => [pair.piece, pair]),
  );
  return [...told.values()]
    .toReversed()
    .map(
      ({ piece, other, label: { column } }) =>
        `${piece.rpidnumber}, ${piece[column]}: ${other.rcdesc} / ${piece.rcdesc}`,
    );
}
