import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

type Piece = Pick<Remcost, 'tableID' | 'rpidnumber' | 'rcno' | 'rcto' | 'rclot' | 'rctag' | 'rcdesc'>;

/** Within which a number is given once: a lot, the job, or what goes to the destination. */
const keyOf = ({ rpidnumber, rcno, rcto, rclot, rctag }: Piece): string =>
  JSON.stringify([rpidnumber, rcno, ...(rclot && rctag ? [rclot, rctag] : isUniqueInJob() ? [] : [rcto])]);

/**
 * The numbers that colleagues have put on other pieces than this device, each with its pieces. Both labels stick on
 * goods already, so nobody else can put it right. To be asked before the rows are stored.
 */
export async function findDoubledNumbers({ db }: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const pieces = Remcost.filter(
    (row) => row.rcinvent === 'Y' && row.rcactuals === 'A' && Number(row.rcno) > 0,
  ) as unknown as Piece[];
  if (!pieces.length) return [];
  // A number that was given here and waits to be sent stays, whatever the office still has.
  const there = await database.qp<Piece & { isGivenHere: number }>({
    query: `SELECT tableID, rpidnumber, rcno, rcto, rclot, rctag, rcdesc, tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync
        WHERE stable = 'Remcost' AND (sstatus = 'A' OR sdata = '' OR instr(sdata, 'rcno'))) AS isGivenHere
      FROM Remcost WHERE rcinvent = 'Y' AND rcactuals = 'A' AND rpidnumber IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify([...new Set(pieces.map(({ rpidnumber }) => rpidnumber))])],
    db,
  });
  const before = new Map(there.map((piece) => [piece.tableID, piece]));
  const renumbered = pieces.filter((piece) => {
    const own = before.get(Number(piece.tableID));
    return !own || (!own.isGivenHere && keyOf(own) !== keyOf(piece));
  });
  const moved = new Set(renumbered.map(({ tableID }) => Number(tableID)));
  const known = new Map(there.flatMap((piece) => (moved.has(piece.tableID) ? [] : [[keyOf(piece), piece]])));
  return renumbered.flatMap((piece) => {
    const other = known.get(keyOf(piece));
    return other ? `${piece.rpidnumber}, ${piece.rcno}: ${other.rcdesc} / ${piece.rcdesc}` : [];
  });
}
