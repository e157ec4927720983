import type { Remcost } from '#database/rows';
import { lines } from '../state/lines';

export type Change = Partial<Omit<Remcost, 'tableID'>>;

/** The line's own columns in which the row differs from it. */
export const differences = (row: Partial<Remcost>, line: Remcost): Change =>
  Object.fromEntries(
    Object.entries(row).filter(([column, value]) => column in line && value !== line[column as keyof Remcost]),
  );

/** Changes lines by what they hold when their turn comes. A line that stays as it is is neither written nor sent. */
export const changeLines = (ids: number | readonly number[], changed: (stored: Remcost) => Change): Promise<void> =>
  lines.change(ids, (stored) => {
    const news = differences(changed(stored), stored);
    return Object.keys(news).length ? news : undefined;
  });
