import { markColumns } from '#records/items/checks/checkColumns';
import { placesBefore } from '#records/items/checks/placesBefore';
import { troublesOf } from '#records/items/checks/troubles';
import { remcost } from '#records/items/remcost';
import type { Line } from '../state/line';
import { get, put, storing } from '../state/lines';
import { stock } from '../state/marks';
import { screen } from '../state/screen';

/* Checking off in the job's list of checks. */

export const currentCheck = () => ({ num: screen.num, typeAll: screen.names.join(',') });

/** Checks lines off, or takes that back. The tiles change at once; the write waits its turn behind them. Answers whether it was stored. */
export function tick(lines: readonly Line[], ticks: boolean): Promise<boolean> {
  const markings = lines.map((line) => ({
    request: {
      id: line.tableID,
      location: screen.location,
      ...Object.fromEntries(troublesOf(line).map(({ flag }) => [flag, 'N'])),
    },
    ticks,
    check: { ...currentCheck(), by: line[markColumns(screen.num).by] },
    dataItem: { ...line },
  }));
  const { saved } = remcost.mark(markings);
  const marked = markings.map(({ dataItem }) => dataItem);
  put(marked);
  return storing(saved, () => put(lines.filter((_, place) => stock.lines.includes(marked[place] as Line))));
}

/** Gives back what was just taken from the lines, which stand as `now`: who had found them in check `num`, when and where. */
export function giveBack(lines: readonly Line[], now: readonly Line[], num: number): Promise<boolean> {
  placesBefore.keep(now, screen.names[num - 1] ?? '');
  const columns = [...Object.values(markColumns(num)), 'rclocation'] as const;
  const rows = lines.map((line) => ({
    tableID: line.tableID,
    ...Object.fromEntries(columns.map((column) => [column, line[column]])),
  }));
  return storing(remcost.save(rows).then(get), () => {});
}
