import type { Remcost } from '#database/rows';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { packTotals } from '#records/items/materials/packTotals';
import { noteOwn } from '../adding/undo';
import { storedDest, storedRoom } from '../places/placeLists';
import { lines } from '../state/lines';
import { storedName } from '../state/place';

export type Change = Partial<Omit<Remcost, 'tableID'>>;

/** The line's own columns in which the row differs from it. */
export const differences = (row: Partial<Remcost>, line: Remcost): Change =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in line && value !== line[column as keyof Remcost]),
  );

const materialsOf = (line: Remcost): string => JSON.stringify(packTotals([line], true));

/** Where a line takes other materials by the change, it gets a price to be given: by that, the office hears of them. */
export const packedHere = (change: Change, stored: Remcost): Change =>
  stored.rcprice || materialsOf({ ...stored, ...change }) === materialsOf(stored)
    ? change
    : { ...change, rcprice: UNPRICED };

/**
 * Changes lines by what they hold when their turn comes. A line that stays as it is is neither written nor sent.
 * `_counted` names the figures that go up or down by a step.
 */
export async function changeLines(
  ids: number | readonly number[],
  changed: (stored: Remcost) => Change,
  _counted: (keyof Change)[] = [],
): Promise<void> {
  await lines.change(ids, (stored) => {
    const wanted = changed(stored);
    const places = {
      ...(wanted.rcroom && { rcroom: storedName(storedRoom(wanted.rcroom.trim())) }),
      ...(wanted.rcto && { rcto: storedName(storedDest(wanted.rcto.trim())) }),
    };
    const news = packedHere(differences({ ...wanted, ...places }, stored), stored);
    if (news.rcest) noteOwn(stored.tableID, news.rcest);
    return Object.keys(news).length ? { ...news, _counted } : undefined;
  });
}
