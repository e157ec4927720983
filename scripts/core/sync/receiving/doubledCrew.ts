import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';
import { isBlank } from './keys';

type Line = Pick<Remcost, 'rpidnumber' | 'ddid' | 'inid' | 'rcdesc'>;

const keyOf = ({ ddid, inid }: Line): string => `${ddid}/${inid}`;

/**
 * Whom a colleague has booked on an entry of the diary on which this device has booked him too: his hours could be
 * entered on both lines. To be asked before the rows are stored.
 */
export async function findDoubledCrew({ db }: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const lines = Remcost.filter(
    ({ tableID, rctype, ddid, inid }) => !tableID && rctype === 'Labour' && !isBlank(ddid) && !isBlank(inid),
  ) as unknown as Line[];
  if (!lines.length) return [];
  const there = await database.qp<Line>({
    query: `SELECT rpidnumber, ddid, inid, rcdesc FROM Remcost
      WHERE rctype = 'Labour' AND ddid IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(lines.map(({ ddid }) => ddid))],
    db,
  });
  const known = new Set(there.map(keyOf));
  return lines.flatMap((line) => (known.has(keyOf(line)) ? `${line.rpidnumber}: ${line.rcdesc}` : []));
}
