import type { Remcost } from '#database/rows';
import { hasListItem, isSettingOn } from '#session/codes';
import { remcostTable } from './remcostTable';

/*
 * The column `rcdiary` of a line holds the ids of the diary entries at which the item is listed, checked off and
 * printed, such as "76,77".
 */

/** Adds diary entries to such a list of ids. Each id is listed once. */
export const addAppointmentIds = (list: string, entryIds: readonly string[]): string =>
  [list, ...entryIds.filter((entryId) => entryId && !hasListItem(list, entryId))].filter(Boolean).join();

/**
 * Whether an item is listed at a diary entry. If the office checks the items at each entry separately, an item without
 * any entry is listed at all of them, because it is packed, loaded and delivered. This doesn't apply to works of art.
 */
export const isListedAtAppointment = (
  { rctype, rcdiary }: Pick<Remcost, 'rctype' | 'rcdiary'>,
  entryId: string,
): boolean =>
  hasListItem(rcdiary, entryId) || (!rcdiary && rctype !== 'Object' && isSettingOn('SingleCheckOffByDiary'));

export const addLineToAppointment = ({ tableID, rcdiary }: Pick<Remcost, 'tableID' | 'rcdiary'>, entryId: string) =>
  remcostTable.save({ tableID, rcdiary: addAppointmentIds(rcdiary, [entryId]) });
