import type { JobLine } from '#database/rows';
import { hasListItem, isSettingOn } from '#session/codes';
import { jobLineTable } from './remcostTable';

/*
 * An item can belong to several diary entries, such as the uplift and the delivery. It is then listed, checked off and
 * printed there. The column `rcdiary` of the item has the keys of these entries, such as "76,77".
 */

/** Adds the keys of diary entries to a list, such as "76,77". Keys that are already in the list aren't repeated. */
export const addDiaryEntryIds = (list: string, entryIds: readonly string[]): string =>
  [list, ...entryIds.filter((entryId) => entryId && !hasListItem(list, entryId))].filter(Boolean).join();

/**
 * Whether an item is listed at a diary entry, such as the delivery. If the company has a separate inventory check for
 * each diary entry, an item without any entry is listed at all of them. This doesn't apply to works of art.
 */
export function isListedAtEntry(item: Pick<JobLine, 'rctype' | 'rcdiary'>, entryId: string): boolean {
  const { rctype: type, rcdiary: entryIds } = item;
  if (hasListItem(entryIds, entryId)) return true;
  return !entryIds && type !== 'Object' && isSettingOn('SingleCheckOffByDiary');
}

/** Adds an item to a diary entry, so that the crew can check it off there. */
export const addItemToDiaryEntry = (item: Pick<JobLine, 'tableID' | 'rcdiary'>, entryId: string) =>
  jobLineTable.save({ tableID: item.tableID, rcdiary: addDiaryEntryIds(item.rcdiary, [entryId]) });
