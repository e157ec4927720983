import type { Remcost } from '#database/rows';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import { isCounted, isUnknown } from '#records/items/standIns';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { readWaiting, type Waiting } from './waiting';

const fields = ['tableID', 'rpidnumber', 'rcno', 'rcbarcode', 'rcto', 'rclot', 'rctag', 'rcdesc', 'inid'] as const;

type Piece = Pick<Remcost, (typeof fields)[number]>;

/** What is given to one piece only. */
interface Label {
  column: 'rcno' | 'rcbarcode';
  /** With the cells within which it is given once. */
  columns: readonly string[];
  isGiven(piece: Piece): boolean;
  /** The same for two pieces that can't be told apart by it. */
  keyOf(piece: Piece): string;
}

const labels: readonly Label[] = [
  {
    column: 'rcno',
    columns: ['rcno', 'rcto', 'rclot', 'rctag'],
    isGiven: ({ rcno }) => Number(rcno) > 0,
    /** Within a lot, the job, or what goes to the destination. */
    keyOf: ({ rpidnumber, rcno, rcto, rclot, rctag }) =>
      JSON.stringify([rpidnumber, rcno, ...(rclot && rctag ? [rclot, rctag] : isUniqueInJob() ? [] : [rcto])]),
  },
  {
    column: 'rcbarcode',
    columns: ['rcbarcode'],
    isGiven: ({ rcbarcode }) => !!rcbarcode,
    keyOf: ({ rpidnumber, rcbarcode }) => JSON.stringify([rpidnumber, rcbarcode]),
  },
];

/** Two people have counted the same piece. */
const areOne = (piece: Piece, other: Piece): boolean =>
  isCounted(piece) && isCounted(other) && piece.rcto === other.rcto;

/** The received pieces whose label was given here to another one as well, with what the user reads of them. */
function doubled(
  received: readonly Piece[],
  there: readonly Waiting<Piece>[],
  { column, columns, isGiven, keyOf }: Label,
) {
  const pieces = received.filter(isGiven);
  const before = new Map(there.map((piece) => [piece.tableID, piece]));
  // A label that was given here and waits to be sent stays, whatever the office still has.
  const relabelled = pieces.filter((piece) => {
    const own = before.get(Number(piece.tableID));
    return !own || (!own.given.includes('*') && !own.given.includes(column) && keyOf(own) !== keyOf(piece));
  });
  const moved = new Set(relabelled.map(({ tableID }) => Number(tableID)));
  const waits = ({ given }: Waiting<Piece>) => ['*', ...columns].some((one) => given.split(',').includes(one));
  const own = there.filter((piece) => !moved.has(piece.tableID) && waits(piece));
  const known = new Map(own.map((piece) => [keyOf(piece), piece]));
  return relabelled.flatMap((piece) => {
    const other = known.get(keyOf(piece));
    return other && !areOne(piece, other)
      ? { piece, other, text: `${piece.rpidnumber}, ${piece[column]}: ${other.rcdesc} / ${piece.rcdesc}` }
      : [];
  });
}

/**
 * The numbers and barcodes that colleagues have put on other pieces than this device, each with its pieces. Both labels
 * stick on goods already, so nobody else can put it right; and only he whose label the office gets later is asked to, or
 * both would. To be asked before the rows are stored.
 */
export async function findDoubledNumbers(run: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const received = Remcost.filter((row) => row.rcinvent === 'Y' && row.rcactuals === 'A') as unknown as Piece[];
  // A line that was made for a label of which no piece was known is no other piece.
  const pieces = received.filter((piece) => !isUnknown(piece));
  if (!pieces.length) return [];
  // Of a large job only what bears one of these labels is read: its pieces come in many portions.
  const valuesOf = (read: (piece: Piece) => unknown) => JSON.stringify([...new Set(pieces.flatMap(read))]);
  const known = await readWaiting(
    run,
    'Remcost',
    fields,
    `rcinvent = 'Y' AND rcactuals = 'A' AND rpidnumber IN (SELECT value FROM json_each(?))
      AND (rcno IN (SELECT value FROM json_each(?)) OR rcbarcode IN (SELECT value FROM json_each(?))
        OR tableID IN (SELECT value FROM json_each(?)))`,
    [
      valuesOf(({ rpidnumber }) => rpidnumber),
      valuesOf(({ rcno }) => (Number(rcno) > 0 ? rcno : [])),
      valuesOf(({ rcbarcode }) => rcbarcode || []),
      valuesOf(({ tableID }) => Number(tableID) || []),
    ],
  );
  const there = known.filter((piece) => !isUnknown(piece));
  const [numbers = [], barcodes = []] = labels.map((label) => doubled(pieces, there, label));
  const isNamed = ({ piece, other }: (typeof barcodes)[number]) =>
    numbers.some((pair) => pair.piece === piece && pair.other === other);
  return [...numbers, ...barcodes.filter((pair) => !isNamed(pair))].map(({ text }) => text);
}
