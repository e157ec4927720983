import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from '#records/items/checks/checkColumns';
import type { ListedLine } from './listedLine';

export const hasCheckColumns = (settings: ReportSettings): boolean =>
  hasReportName(settings, 'InventoryListingCheckOff') || /yes/i.test(settings.showchecks ?? '');

/** The numbers of the checks that get a column. A job that is checked by diary entry names none, and gets one column. */
export function selectChecks(checkTypes: string, checktype = ''): number[] {
  const names = splitCheckNames(checkTypes).slice(0, MAX_CHECKS);
  const all = numbersOfChecks(1, names.length || 1);
  return ['', 'All'].includes(checktype) ? all : all.filter((number) => names[number - 1] === checktype);
}

/** The line's own mark, and those that it got at the report's diary entry. "N" says that there is no other. */
export function checkResults(line: Partial<ListedLine>, check: number, claimed: readonly string[] = []): string[] {
  const given = [line[columnsOfCheck(check).result], ...claimed];
  const marks = ['Y', 'M', 'C', 'D'].filter((letter) => given.includes(letter));
  return marks.length ? marks : ['N'];
}
