import type { Remcost } from '#database/rows';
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
    const news = differences({ ...wanted, ...places }, stored);
    if (news.rcest) noteOwn(stored.tableID, news.rcest);
    return Object.keys(news).length ? { ...news, _counted } : undefined;
  });
}
