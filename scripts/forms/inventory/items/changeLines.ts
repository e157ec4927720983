import type { Remcost } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { sumMaterials } from '#records/items/materials/sumMaterials';
import { recordUserQuantity } from '../adding/undo';
import { findStoredDestName, findStoredRoomName } from '../places/placeLists';
import { inventoryLines } from '../state/lines';
import { toStoredPlaceName } from '../state/selectedPlace';

export type ChangedValues = Partial<Omit<Remcost, 'tableID'>>;

/** Returns the values of the row that differ from those of the line. Skips columns that a line doesn't have. */
export const getDifferences = (row: Partial<Remcost>, line: Remcost): ChangedValues =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in line && value !== line[column as keyof Remcost]),
  );

const serializeMaterials = (line: Remcost): string => JSON.stringify(sumMaterials([line], true));

/**
 * Gives a line a pending price if the change gives it other packing materials. Lines from the office have no price, and
 * as long as no line has one, the recalculated materials of the job are not sent to the office.
 */
export const markUnpricedIfRepacked = (change: ChangedValues, stored: Remcost): ChangedValues =>
  stored.rcprice || serializeMaterials({ ...stored, ...change }) === serializeMaterials(stored)
    ? change
    : { ...change, rcprice: PRICE_PENDING };

/**
 * Changes lines of the inventory. `createChange` gets each line as it is stored after all earlier writes. Only the
 * values that differ are saved, so that a line without a difference isn't sent to the office. `_countedColumns` are
 * numbers that were increased or decreased by a step: if two people do so at the same time, both steps count.
 */
export async function changeLines(
  ids: number | readonly number[],
  createChange: (stored: Remcost) => ChangedValues,
  _countedColumns: (keyof ChangedValues)[] = [],
): Promise<void> {
  await inventoryLines.change(ids, (stored) => {
    const newValues = createChange(stored);
    // Use the exact names of rooms and destinations that exist already: "hall " is stored as "Hall".
    const placeNames = {
      ...(newValues.rcroom && { rcroom: toStoredPlaceName(findStoredRoomName(newValues.rcroom.trim())) }),
      ...(newValues.rcto && { rcto: toStoredPlaceName(findStoredDestName(newValues.rcto.trim())) }),
    };
    const change = markUnpricedIfRepacked(getDifferences({ ...newValues, ...placeNames }, stored), stored);
    if (change.rcest) recordUserQuantity(stored.tableID, change.rcest);
    return Object.keys(change).length ? { ...change, _countedColumns } : undefined;
  });
}
