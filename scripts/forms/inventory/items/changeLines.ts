import type { JobLine } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { sumMaterials } from '#records/items/materials/sumMaterials';
import { recordUserQuantity } from '../adding/undo';
import { findStoredDestName, findStoredRoomName } from '../places/placeLists';
import { inventoryItems } from '../state/lines';
import { toStoredPlaceName } from '../state/selectedPlace';

export type ChangedValues = Partial<Omit<JobLine, 'tableID'>>;

/** Skips values of `row` that an item has no column for, such as the padding of its crate. */
export const getDifferences = (row: Partial<JobLine>, item: JobLine): ChangedValues =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in item && value !== item[column as keyof JobLine]),
  );

const serializeMaterials = (item: JobLine): string => JSON.stringify(sumMaterials([item], true));

/**
 * The app only sends the recalculated packing materials of a job if one of its items has a price, and items from the
 * server have none. So an item gets the price "---" (pending) if it needs other materials after a change.
 */
export function addPendingPriceIfRepacked(change: ChangedValues, stored: JobLine): ChangedValues {
  const { rcprice: price } = stored;
  const isRepacked = () => serializeMaterials({ ...stored, ...change }) !== serializeMaterials(stored);
  return !price && isRepacked() ? { ...change, rcprice: PRICE_PENDING } : change;
}

/**
 * Saves only values that differ, so that unchanged items aren't sent to the server. If two people change the
 * `incrementedColumns` at the same time, their changes are added: the number grows by 2 if both add 1.
 */
export async function changeItems(
  ids: number | readonly number[],
  createChange: (stored: JobLine) => ChangedValues,
  incrementedColumns: (keyof ChangedValues)[] = [],
): Promise<void> {
  await inventoryItems.change(ids, (stored) => {
    const newValues = createChange(stored);
    const { rcroom: room, rcto: destination } = newValues;
    // "hall " is stored as "Hall" if this room exists.
    const placeNames = {
      ...(room && { rcroom: toStoredPlaceName(findStoredRoomName(room.trim())) }),
      ...(destination && { rcto: toStoredPlaceName(findStoredDestName(destination.trim())) }),
    };
    const change = addPendingPriceIfRepacked(getDifferences({ ...newValues, ...placeNames }, stored), stored);
    const { rcest: newQuantity } = change;
    if (newQuantity) recordUserQuantity(stored.tableID, newQuantity);
    const hasChanged = Object.keys(change).length > 0;
    return hasChanged ? { ...change, _countedColumns: incrementedColumns } : undefined;
  });
}
