import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from '#records/items/checks/checkColumns';
import type { ListedItem } from './listedItem';

export const hasCheckColumns = (settings: ReportSettings): boolean =>
  hasReportName(settings, 'InventoryListingCheckOff') || /yes/i.test(settings.showchecks ?? '');

/**
 * `joinedCheckNames` is for example "Loading,Delivery", and `selectedCheck` one of these names or "All". If each diary
 * entry has its own check, there are no names, and the report has a single column for the results.
 */
export function selectCheckNumbers(joinedCheckNames: string, selectedCheck = ''): number[] {
  const names = splitCheckNames(joinedCheckNames).slice(0, MAX_CHECKS);
  const allNumbers = numbersOfChecks(1, names.length || 1);
  const areAllSelected = ['', 'All'].includes(selectedCheck);
  return areAllSelected ? allNumbers : allNumbers.filter((number) => names[number - 1] === selectedCheck);
}

/**
 * Returns letters: "Y" (found), "M" (missing), "C" (not collected) and "D" (not delivered), or "N" if there is no
 * result. `entryResults` are only given if each diary entry has its own check.
 */
export function getCheckResults(
  item: Partial<ListedItem>,
  checkNumber: number,
  entryResults: readonly string[] = [],
): string[] {
  const allResults = [item[columnsOfCheck(checkNumber).result], ...entryResults];
  const letters = ['Y', 'M', 'C', 'D'].filter((letter) => allResults.includes(letter));
  return letters.length ? letters : ['N'];
}
