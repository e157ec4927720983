import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from '#records/items/checks/checkColumns';
import type { ListedItem } from './listedItem';

/** Whether a report shows the results of the inventory checks for each item, instead of quantity, volume and value. */
export const hasCheckColumns = (settings: ReportSettings): boolean =>
  hasReportName(settings, 'InventoryListingCheckOff') || /yes/i.test(settings.showchecks ?? '');

/**
 * Returns the numbers of the inventory checks that a report shows, from 1. `joinedCheckNames` are the checks of the job
 * in one text, for example "Loading,Delivery". `selectedCheck` is one of these names, or "All". If each diary entry has
 * its own check, the job has no names, and the report has a single column for the results.
 */
export function selectCheckNumbers(joinedCheckNames: string, selectedCheck = ''): number[] {
  const names = splitCheckNames(joinedCheckNames).slice(0, MAX_CHECKS);
  const allNumbers = numbersOfChecks(1, names.length || 1);
  const areAllSelected = ['', 'All'].includes(selectedCheck);
  return areAllSelected ? allNumbers : allNumbers.filter((number) => names[number - 1] === selectedCheck);
}

/**
 * Returns the results of an item in an inventory check, as letters: "Y" (found), "M" (missing), "C" (not collected) and
 * "D" (not delivered). If there is no result, returns "N". `entryResults` are the results of the item at the report's
 * diary entry, if each diary entry has its own check.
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
