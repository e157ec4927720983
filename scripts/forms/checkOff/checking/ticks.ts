import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { previousLocations } from '#records/items/checks/previousLocations';
import { problemsOfItem } from '#records/items/checks/problemTypes';
import { remcost } from '#records/items/remcost';
import { checkOffData } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { reloadLines, replaceLines, saveOrUndo } from '../state/lines';
import { checkOffState } from '../state/screen';

/* Checking off in the job's list of checks. */

export const currentCheck = () => ({ num: checkOffState.num, typeAll: checkOffState.checkNames.join(',') });

/** Checks lines off, or takes that back. The tiles change at once; the write waits its turn behind them. Answers whether it was stored. */
export function tickInJobCheck(lines: readonly CheckOffLine[], ticks: boolean): Promise<boolean> {
  const markings = lines.map((line) => ({
    request: {
      id: line.tableID,
      location: checkOffState.location,
      ...Object.fromEntries(problemsOfItem(line).map(({ flag }) => [flag, 'N'])),
    },
    isTicked: ticks,
    check: { ...currentCheck(), by: line[columnsOfCheck(checkOffState.num).by] },
    dataItem: { ...line },
  }));
  const { saved } = remcost.mark(markings);
  const marked = markings.map(({ dataItem }) => dataItem);
  replaceLines(marked);
  return saveOrUndo(saved, () =>
    replaceLines(lines.filter((_, place) => checkOffData.lines.includes(marked[place] as CheckOffLine))),
  );
}

/** Gives back what was just taken from the lines, which stand as `now`: who had found them in check `num`, when and where. */
export function restoreTicks(
  lines: readonly CheckOffLine[],
  now: readonly CheckOffLine[],
  num: number,
): Promise<boolean> {
  previousLocations.keep(now, checkOffState.checkNames[num - 1] ?? '');
  const columns = [...Object.values(columnsOfCheck(num)), 'rclocation'] as const;
  const rows = lines.map((line) => ({
    tableID: line.tableID,
    ...Object.fromEntries(columns.map((column) => [column, line[column]])),
  }));
  return saveOrUndo(remcost.save(rows).then(reloadLines), () => {});
}
