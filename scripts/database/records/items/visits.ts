import type { Remcost } from '#database/rows';
import { isYes, lists } from '#session/codes';
import { remcostTable } from './remcostTable';

/* A line names the visits at which it is listed, checked off and put on paper. */

export const withVisits = (list: string, visits: readonly string[]): string =>
  [list, ...visits.filter((visit) => visit && !lists(list, visit))].filter(Boolean).join();

/** Where each visit is a check of its own, goods that nobody has planned for any are there at each: packed, loaded, delivered. */
export const isAtVisit = ({ rctype, rcdiary }: Pick<Remcost, 'rctype' | 'rcdiary'>, visit: string): boolean =>
  lists(rcdiary, visit) || (!rcdiary && rctype !== 'Object' && isYes('SingleCheckOffByDiary'));

export const joinVisit = ({ tableID, rcdiary }: Pick<Remcost, 'tableID' | 'rcdiary'>, visit: string) =>
  remcostTable.save({ tableID, rcdiary: withVisits(rcdiary, [visit]) });
