import type { Remcost } from '#database/rows';
import { isYes, lists } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#values/time/dates';
import { diaryTable } from '../diary/diaryTable';
import { remcostTable } from './remcostTable';

/* A line names the visits at which it is listed, checked off and put on paper. */

export const withVisits = (list: string, visits: readonly string[]): string =>
  [list, ...visits.filter((visit) => visit && !lists(list, visit))].filter(Boolean).join();

type Line = Pick<Remcost, 'tableID' | 'rcdiary'>;

/** Where each visit is a check of its own, goods that nobody has planned for any are there at each: packed, loaded, delivered. */
export const isAtVisit = ({ rctype, rcdiary }: Pick<Remcost, 'rctype' | 'rcdiary'>, visit: string): boolean =>
  lists(rcdiary, visit) || (!rcdiary && rctype !== 'Object' && isYes('SingleCheckOffByDiary'));

export const joinVisits = (lines: readonly Line[], visits: readonly string[]) =>
  remcostTable.save(lines.map(({ tableID, rcdiary }) => ({ tableID, rcdiary: withVisits(rcdiary, visits) })));

/**
 * What was taken up or packed at a visit is there at those to come, too, though the office names only this one. Where it
 * has planned a line for any of them, the plan stands.
 */
export async function goOn(received: readonly { riid?: unknown }[] = []): Promise<void> {
  const [{ rnumber: rp }, { ddid, dddateiso }] = [current.removal, current.diary];
  const entries = await diaryTable.get({ rp, dateField: 'dddateiso', start: dddateiso || dates.toIso() });
  const coming = entries.flatMap((entry) => (entry.ddid === ddid || entry.ddcompleted === 'Y' ? [] : entry.ddid));
  const val = received.map(({ riid }) => String(riid));
  const lines = await remcostTable.get([{ name: 'riid', op: 'in', val }], { fields: ['tableID', 'rcdiary'] });
  const unplanned = lines.filter(({ rcdiary }) => !coming.some((visit) => lists(rcdiary, visit)));
  if (coming.length && unplanned.length) await joinVisits(unplanned, coming);
}
