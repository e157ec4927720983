import type { Custcon } from '#database/rows';
import { file } from '#records/files/file';
import { custcon } from '#records/jobs/custcon';
import { isHere, type Run } from '../engine/run';
import type { ReceivedTables } from '../receiving/reply';

/*
 * Two phones without a network number a further address alike: both add a "Storage 2". Its photos are found by that name,
 * so the one that reached the office later gets the next number, on the phone where it was made.
 */

interface Renaming {
  own: Custcon;
  /** Row ids: what comes from now on under this name belongs to the other address. */
  photos: number[];
}

const addressOf = ({ ccadd1, ccadd2, ccsuburb, ccname }: Partial<Custcon>): string =>
  [ccadd1, ccadd2, ccsuburb, ccname].map((text) => text ?? '').join('\n');

const keyOf = ({ ccid }: Partial<Custcon>): number => Number(ccid) || Number.POSITIVE_INFINITY;

/** A job has one origin and one destination. What says the same is the same address, come back without its answer. */
const isOther = (own: Custcon, received: Partial<Custcon>): boolean =>
  own.cctype === received.cctype &&
  !['Uplift', 'Delivery', 'Transferee'].includes(own.cctype) &&
  keyOf(own) > keyOf(received) &&
  addressOf(own) !== addressOf(received);

/** The own addresses whose names the office gives to others. To be asked before the reply is stored. */
export async function findDoubledAddresses(run: Run, { Custcon: rows = [] }: ReceivedTables): Promise<Renaming[]> {
  const received = (rows as Partial<Custcon>[]).filter(
    ({ tableID, cctype, cctype1 }) => !tableID && cctype && cctype1 === 'Addresses',
  );
  if (!received.length || !isHere(run)) return [];
  const jobs = [...new Set(received.map(({ rpidnumber = '' }) => rpidnumber))];
  const stored = await custcon.get([{ name: 'rpidnumber', op: 'in', val: jobs }]);
  const known = new Set(stored.map(({ ccid }) => ccid));
  const strangers = received.filter(({ ccid = '' }) => !known.has(ccid));
  const doubled = stored.filter((own) =>
    strangers.some((other) => other.rpidnumber === own.rpidnumber && isOther(own, other)),
  );
  const labels = doubled.length ? await file.getLabels() : [];
  return doubled.map((own) => ({
    own,
    photos: labels.flatMap(({ tableID, rpidnumber, firef }) =>
      rpidnumber === own.rpidnumber && firef === own.cctype ? tableID : [],
    ),
  }));
}

export async function renumberAddresses(run: Run, renamings: readonly Renaming[]): Promise<void> {
  for (const { own, photos } of renamings) {
    if (!isHere(run)) return;
    const others = (await custcon.get({ rp: own.rpidnumber, type1: 'Addresses' })).filter(
      ({ tableID }) => tableID !== own.tableID,
    );
    const cctype = custcon.nextType(own.cctype.replace(/ \d+$/, ''), others);
    await custcon.save({ tableID: own.tableID, cctype });
    for (const tableID of photos) await file.save({ tableID, firef: cctype, keep: true });
  }
}
