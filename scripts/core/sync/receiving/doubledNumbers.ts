import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

type Piece = Pick<Remcost, 'rpidnumber' | 'rcno' | 'rcto' | 'rclot' | 'rctag' | 'rcdesc'>;

/** Within which a number is given once: a lot, the job, or what goes to the destination. */
const keyOf = ({ rpidnumber, rcno, rcto, rclot, rctag }: Piece): string =>
  JSON.stringify([rpidnumber, rcno, ...(rclot && rctag ? [rclot, rctag] : isUniqueInJob() ? [] : [rcto])]);

/**
 * The numbers that colleagues have put on other pieces than this device, each with its pieces. Both labels stick on
 * goods already, so nobody else can put it right. To be asked before the rows are stored.
 */
export async function findDoubledNumbers({ db }: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const pieces = Remcost.filter(
    (row) => !row.tableID && row.rcinvent === 'Y' && row.rcactuals === 'A' && Number(row.rcno) > 0,
  ) as unknown as Piece[];
  if (!pieces.length) return [];
  const there = await database.qp<Piece>({
    query: `SELECT rpidnumber, rcno, rcto, rclot, rctag, rcdesc FROM Remcost WHERE rcinvent = 'Y' AND rcactuals = 'A'
      AND rpidnumber IN (SELECT value FROM json_each(?)) AND rcno IN (SELECT value FROM json_each(?))`,
    values: [pieces.map(({ rpidnumber }) => rpidnumber), pieces.map(({ rcno }) => rcno)].map((list) =>
      JSON.stringify(list),
    ),
    db,
  });
  const known = new Map(there.map((piece) => [keyOf(piece), piece]));
  return pieces.flatMap((piece) => {
    const other = known.get(keyOf(piece));
    return other ? `${piece.rpidnumber}, ${piece.rcno}: ${other.rcdesc} / ${piece.rcdesc}` : [];
  });
}
