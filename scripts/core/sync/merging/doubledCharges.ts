import type { Custinvd } from '#database/rows';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { isBlank } from '../receiving/keys';
import { readWaiting } from './waiting';

type Line = Pick<Custinvd, 'rpidnumber' | 'rpdid' | 'ciddesc' | 'cidvalue'>;

const keyOf = ({ rpidnumber, rpdid, cidvalue }: Line): string => `${rpidnumber}/${rpdid}/${Number(cidvalue)}`;

/**
 * What a colleague has charged while the same charge waits here to be sent: two people may have entered one piano. Only
 * they know whether there were two. To be asked before the rows are stored.
 */
export async function findDoubledCharges(run: Run, { set: { Custinvd = [] } }: Incoming): Promise<string[]> {
  const lines = Custinvd.filter(({ tableID, rpdid }) => !tableID && !isBlank(rpdid)) as unknown as Line[];
  if (!lines.length) return [];
  const waiting = await readWaiting(run, 'Custinvd', ['rpidnumber', 'rpdid', 'ciddesc', 'cidvalue'], 'isNew');
  const theirs = new Set(lines.map(keyOf));
  return waiting.flatMap((line) => (theirs.has(keyOf(line)) ? `${line.rpidnumber}: ${line.ciddesc}` : []));
}
