import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { previousLocations } from '#records/items/checks/previousLocations';
import { problemsOfItem } from '#records/items/checks/problemTypes';
import { remcost } from '#records/items/remcost';
import { checkOffData } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { reloadLines, replaceLines, saveOrUndo } from '../state/lines';
import { checkOffState } from '../state/screen';

/* Checking off in the checks of the whole job, such as "Loading" and "Delivery". */

/** Returns the current check in the form in which the records and the item's form expect it. */
export const currentCheck = () => ({ num: checkOffState.checkNumber, typeAll: checkOffState.checkNames.join(',') });

/**
 * Ticks lines in the current check, or removes their ticks. The tiles change at once. If saving fails, they go back.
 * Returns whether it was saved.
 */
export function tickInJobCheck(lines: readonly CheckOffLine[], isTicked: boolean): Promise<boolean> {
  const itemChecks = lines.map((line) => ({
    request: {
      id: line.tableID,
      location: checkOffState.location,
      // Clears problems that were reported before, such as "Missing".
      ...Object.fromEntries(problemsOfItem(line).map(({ flag }) => [flag, 'N'])),
    },
    isTicked,
    check: { ...currentCheck(), by: line[columnsOfCheck(checkOffState.checkNumber).by] },
    dataItem: { ...line },
  }));
  // This writes the result into each `dataItem`.
  const { saved } = remcost.mark(itemChecks);
  const changedLines = itemChecks.map(({ dataItem }) => dataItem);
  replaceLines(changedLines);
  // Restore only the lines that have not changed again since.
  return saveOrUndo(saved, () =>
    replaceLines(lines.filter((_, index) => checkOffData.lines.includes(changedLines[index] as CheckOffLine))),
  );
}

/**
 * Restores the ticks that a tap has just removed from check `checkNumber`, with the person, the time and the location.
 * `linesBefore` are the lines before the tap, and `currentLines` the same lines as they are now.
 */
export function restoreTicks(
  linesBefore: readonly CheckOffLine[],
  currentLines: readonly CheckOffLine[],
  checkNumber: number,
): Promise<boolean> {
  previousLocations.keep(currentLines, checkOffState.checkNames[checkNumber - 1] ?? '');
  const columns = [...Object.values(columnsOfCheck(checkNumber)), 'rclocation'] as const;
  const restoredRows = linesBefore.map((line) => ({
    tableID: line.tableID,
    ...Object.fromEntries(columns.map((column) => [column, line[column]])),
  }));
  return saveOrUndo(remcost.save(restoredRows).then(reloadLines), () => {});
}
