import type { Remcost } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { sumMaterials } from '#records/items/materials/sumMaterials';
import { recordUserQuantity } from '../adding/undo';
import { findStoredDestName, findStoredRoomName } from '../places/placeLists';
import { lines } from '../state/lines';
import { toStoredName } from '../state/selectedPlace';

export type ChangedValues = Partial<Omit<Remcost, 'tableID'>>;

/** The line's own columns in which the row differs from it. */
export const getDifferences = (row: Partial<Remcost>, line: Remcost): ChangedValues =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in line && value !== line[column as keyof Remcost]),
  );

const materialsOf = (line: Remcost): string => JSON.stringify(sumMaterials([line], true));

/** Where a line takes other materials by the change, it gets a price to be given: by that, the office hears of them. */
export const markUnpricedIfRepacked = (change: ChangedValues, stored: Remcost): ChangedValues =>
  stored.rcprice || materialsOf({ ...stored, ...change }) === materialsOf(stored)
    ? change
    : { ...change, rcprice: PRICE_PENDING };

/**
 * Changes lines by what they hold when their turn comes. A line that stays as it is is neither written nor sent.
 * `_countedColumns` names the figures that go up or down by a step.
 */
export async function changeLines(
  ids: number | readonly number[],
  changed: (stored: Remcost) => ChangedValues,
  _countedColumns: (keyof ChangedValues)[] = [],
): Promise<void> {
  await lines.change(ids, (stored) => {
    const wanted = changed(stored);
    const places = {
      ...(wanted.rcroom && { rcroom: toStoredName(findStoredRoomName(wanted.rcroom.trim())) }),
      ...(wanted.rcto && { rcto: toStoredName(findStoredDestName(wanted.rcto.trim())) }),
    };
    const news = markUnpricedIfRepacked(getDifferences({ ...wanted, ...places }, stored), stored);
    if (news.rcest) recordUserQuantity(stored.tableID, news.rcest);
    return Object.keys(news).length ? { ...news, _countedColumns } : undefined;
  });
}
