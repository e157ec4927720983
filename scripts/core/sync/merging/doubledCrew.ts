import type { Remcost } from '#database/rows';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { isBlank } from '../receiving/keys';
import { isSameWork } from './sameWork';
import { readWaiting } from './waiting';

const columns = ['rpidnumber', 'ddid', 'inid', 'rcdesc', 'rcdateiso', 'rcunique', 'rcstart', 'rcfinish'] as const;

type Line = Pick<Remcost, (typeof columns)[number]>;

const keyOf = ({ ddid, inid, rcdateiso }: Line): string => `${ddid}/${inid}/${rcdateiso}`;

/**
 * Whom the office or a colleague has booked on an entry while a line for him waits here to be sent, where nobody can tell
 * whether they are one: lines that two phones have made for the same work are. To be asked before the rows are stored.
 */
export async function findDoubledCrew(run: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const lines = Remcost.filter(
    ({ tableID, rctype, ddid, inid }) => !tableID && rctype === 'Labour' && !isBlank(ddid) && !isBlank(inid),
  ) as unknown as Line[];
  if (!lines.length) return [];
  const waiting = await readWaiting(run, 'Remcost', columns, "isNew AND rctype = 'Labour'");
  const isOne = (own: Line, line: Line) => line.rcunique && own.rcunique && isSameWork(own, line);
  return waiting.flatMap((own) =>
    lines.some((line) => keyOf(line) === keyOf(own) && !isOne(own, line)) ? `${own.rpidnumber}: ${own.rcdesc}` : [],
  );
}
