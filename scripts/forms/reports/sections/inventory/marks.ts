import { checkNumbers, MOST_CHECKS, markColumns, namesIn } from '#records/items/checks/checkColumns';
import { isNamed, type ReportSettings } from '../../build/settings';
import type { ListedLine } from './listedLine';

export const showsChecks = (settings: ReportSettings): boolean =>
  isNamed(settings, 'InventoryListingCheckOff') || /yes/i.test(settings.showchecks ?? '');

/** The numbers of the checks that get a column. A job that is checked by diary entry names none, and gets one column. */
export function shownChecks(checkTypes: string, checktype = ''): number[] {
  const names = namesIn(checkTypes).slice(0, MOST_CHECKS);
  const all = checkNumbers(1, names.length || 1);
  return ['', 'All'].includes(checktype) ? all : all.filter((number) => names[number - 1] === checktype);
}

/** The line's own mark, and those that it got at the report's diary entry. "N" says that there is no other. */
export function marksOf(line: Partial<ListedLine>, check: number, claimed: readonly string[] = []): string[] {
  const given = [line[markColumns(check).off], ...claimed];
  const marks = ['Y', 'M', 'C', 'D'].filter((letter) => given.includes(letter));
  return marks.length ? marks : ['N'];
}
