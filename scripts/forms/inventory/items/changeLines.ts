import type { JobLine } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { sumMaterials } from '#records/items/materials/sumMaterials';
import { recordUserQuantity } from '../adding/undo';
import { findStoredDestName, findStoredRoomName } from '../places/placeLists';
import { inventoryItems } from '../state/lines';
import { toStoredPlaceName } from '../state/selectedPlace';

export type ChangedValues = Partial<Omit<JobLine, 'tableID'>>;

/** Returns the values of `row` that differ from those of an inventory item. Skips columns that an item doesn't have. */
export const getDifferences = (row: Partial<JobLine>, item: JobLine): ChangedValues =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in item && value !== item[column as keyof JobLine]),
  );

/** Returns the packing materials that an item needs, as a text that can be compared. */
const serializeMaterials = (item: JobLine): string => JSON.stringify(sumMaterials([item], true));

/**
 * The app sends the recalculated packing materials of a job to the server only if one of its items has a price, and
 * items from the server have none. So if an item needs other materials after a change, this adds the price "---"
 * (pending) to the change.
 */
export function addPendingPriceIfRepacked(change: ChangedValues, stored: JobLine): ChangedValues {
  const { rcprice: price } = stored;
  const isRepacked = () => serializeMaterials({ ...stored, ...change }) !== serializeMaterials(stored);
  return !price && isRepacked() ? { ...change, rcprice: PRICE_PENDING } : change;
}

/**
 * Changes one or several inventory items. `createChange` gets each item as it is stored after all earlier writes. Saves
 * only values that differ, so that unchanged items aren't sent to the server. `incrementedColumns` are numbers that
 * were increased or decreased, not replaced: if two people add 1 at the same time, the number grows by 2.
 */
export async function changeItems(
  ids: number | readonly number[],
  createChange: (stored: JobLine) => ChangedValues,
  incrementedColumns: (keyof ChangedValues)[] = [],
): Promise<void> {
  await inventoryItems.change(ids, (stored) => {
    const newValues = createChange(stored);
    const { rcroom: room, rcto: destination } = newValues;
    // Use the exact names of rooms and destinations that exist already: "hall " is stored as "Hall".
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
