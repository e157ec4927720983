import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from '#records/items/checks/checkColumns';
import type { ListedLine } from './listedLine';

/** Whether the inventory of a report shows the results of the checks in place of quantity, volume and value. */
export const hasCheckColumns = (settings: ReportSettings): boolean =>
  hasReportName(settings, 'InventoryListingCheckOff') || /yes/i.test(settings.showchecks ?? '');

/**
 * Returns the numbers of the checks that a report shows, counted from 1. `checkNames` are the checks of the job, for
 * example "Loading,Delivery". `selectedCheck` is one of these names, or "All". If each diary entry is a check of its
 * own, the job has no names, and there is a single column.
 */
export function selectCheckNumbers(checkNames: string, selectedCheck = ''): number[] {
  const names = splitCheckNames(checkNames).slice(0, MAX_CHECKS);
  const allNumbers = numbersOfChecks(1, names.length || 1);
  return ['', 'All'].includes(selectedCheck)
    ? allNumbers
    : allNumbers.filter((number) => names[number - 1] === selectedCheck);
}

/**
 * Returns the results that an item has in a check, as letters: "Y" (found), "M" (missing), "C" (not collected) and "D"
 * (not delivered). `entryResults` are its results at the report's diary entry. Without any result, "N" is returned.
 */
export function checkResults(line: Partial<ListedLine>, check: number, entryResults: readonly string[] = []): string[] {
  const allResults = [line[columnsOfCheck(check).result], ...entryResults];
  const letters = ['Y', 'M', 'C', 'D'].filter((letter) => allResults.includes(letter));
  return letters.length ? letters : ['N'];
}
