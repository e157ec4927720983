import type { JobLine } from '#database/rows';
import { hasListItem, isSettingOn } from '#session/codes';
import { jobLineTable } from './remcostTable';

/*
 * An item can belong to several diary entries, such as the uplift and the delivery. It is listed, checked off and
 * printed at each of them.
 */

/** Doesn't repeat keys that the list already has. */
export const addDiaryEntryIds = (list: string, entryIds: readonly string[]): string =>
  [list, ...entryIds.filter((entryId) => entryId && !hasListItem(list, entryId))].filter(Boolean).join();

/**
 * If each diary entry has a check of its own, an item without entries is listed at all of them, unless it is a work of
 * art.
 */
export function isListedAtEntry(item: Pick<JobLine, 'rctype' | 'rcdiary'>, entryId: string): boolean {
  const { rctype: type, rcdiary: entryIds } = item;
  if (hasListItem(entryIds, entryId)) return true;
  return !entryIds && type !== 'Object' && isSettingOn('SingleCheckOffByDiary');
}

export const addItemToDiaryEntry = (item: Pick<JobLine, 'tableID' | 'rcdiary'>, entryId: string) =>
  jobLineTable.save({ tableID: item.tableID, rcdiary: addDiaryEntryIds(item.rcdiary, [entryId]) });
