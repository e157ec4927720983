import type { Remcost } from '#database/rows';
import { hasListItem, isSettingOn } from '#session/codes';
import { remcostTable } from './remcostTable';

/* A line names the visits at which it is listed, checked off and put on paper. */

export const addEntryIds = (list: string, visits: readonly string[]): string =>
  [list, ...visits.filter((visit) => visit && !hasListItem(list, visit))].filter(Boolean).join();

/** Where each visit is a check of its own, goods that nobody has planned for any are there at each: packed, loaded, delivered. */
export const isAtEntry = ({ rctype, rcdiary }: Pick<Remcost, 'rctype' | 'rcdiary'>, visit: string): boolean =>
  hasListItem(rcdiary, visit) || (!rcdiary && rctype !== 'Object' && isSettingOn('SingleCheckOffByDiary'));

export const addLineToEntry = ({ tableID, rcdiary }: Pick<Remcost, 'tableID' | 'rcdiary'>, visit: string) =>
  remcostTable.save({ tableID, rcdiary: addEntryIds(rcdiary, [visit]) });
