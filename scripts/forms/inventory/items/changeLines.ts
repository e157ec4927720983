import { message } from '#core/view/layers/message';
import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';
import { storedDest, storedRoom } from '../places/placeLists';
import type { Line } from '../state/line';
import { lines } from '../state/lines';
import { storedName } from '../state/place';
import { countedNames } from './names';

export type Change = Partial<Omit<Remcost, 'tableID'>>;

/** The line's own columns in which the row differs from it. */
export const differences = (row: Partial<Remcost>, line: Remcost): Change =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in line && value !== line[column as keyof Remcost]),
  );

/** Lines whose new room or destination the list does not show would seem to be lost. */
function tellMoved(listed: readonly Line[]): void {
  const shown = new Set(lines.list.rows.map(({ tableID }) => tableID));
  const moved = listed.flatMap(({ tableID }) => (shown.has(tableID) ? [] : (lines.get(tableID) ?? [])));
  const [first] = moved;
  if (!first) return;
  const place = [first.rcto, first.rcroom].flatMap((name) => (name ? translate(name) : []));
  message.popup(translate('Moved to %1: %2', [place.join(', ') || translate('None'), countedNames(moved)]), 'long');
}

/**
 * Changes lines by what they hold when their turn comes. A line that stays as it is is neither written nor sent.
 * `_counted` names the figures that go up or down by a step.
 */
export async function changeLines(
  ids: number | readonly number[],
  changed: (stored: Remcost) => Change,
  _counted: (keyof Change)[] = [],
): Promise<void> {
  const wanted = new Set([ids].flat());
  const listed = lines.list.rows.filter(({ tableID }) => wanted.has(tableID));
  await lines.change(ids, (stored) => {
    const wanted = changed(stored);
    const places = {
      ...(wanted.rcroom && { rcroom: storedName(storedRoom(wanted.rcroom.trim())) }),
      ...(wanted.rcto && { rcto: storedName(storedDest(wanted.rcto.trim())) }),
    };
    const news = differences({ ...wanted, ...places }, stored);
    return Object.keys(news).length ? { ...news, _counted } : undefined;
  });
  tellMoved(listed);
}
