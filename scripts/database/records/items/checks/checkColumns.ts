import type { JobLine } from '#database/rows';
import { isSettingOn } from '#session/codes';

/*
 * A check is one pass over the inventory of a job, such as "Loading". Each item has the names of all checks of its job
 * (`rcmarktypeall`), and its results by their positions in this list: if the names are "Loading,Delivery", the second
 * check is "Delivery". An item that was added after the checks has no names yet.
 *
 * If the setting `SingleCheckOffByDiary` is on, each diary entry has a check of its own instead, such as "Uplift". Its
 * results are in the table `Claimentity`.
 */

export const MAX_CHECKS = 10;

export type CheckColumn = Extract<keyof JobLine, `rcmark${string}`>;

/**
 * The columns in which an item has its result of one check: `rcmarkoff2`, `rcmarkby2` and so on for the second check of
 * its job. The `result` is "Y" (found), "N" (open), "M" (missing), "D" (not delivered) or "C" (not collected).
 */
export const columnsOfCheck = (checkNumber: number) =>
  ({
    result: `rcmarkoff${checkNumber}`,
    by: `rcmarkby${checkNumber}`,
    date: `rcmarkdate${checkNumber}`,
    dateISO: `rcmarkdate${checkNumber}iso`,
    time: `rcmarktime${checkNumber}`,
    location: `rcmarklocation${checkNumber}`,
    comment: `rcmarkcomment${checkNumber}`,
  }) as Record<'result' | 'by' | 'date' | 'dateISO' | 'time' | 'location' | 'comment', CheckColumn>;

export const isCheckColumn = (column: string): column is CheckColumn => column.startsWith('rcmark');

/** Also returns true for results at diary entries. */
export const isCheckResultColumn = (column: string): boolean => /^(rcmarkoff\d+|clcheckedoff)$/.test(column);

export const numbersOfChecks = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

export const checkResultColumns = numbersOfChecks(1, MAX_CHECKS).map(
  (checkNumber) => columnsOfCheck(checkNumber).result,
);

/** An empty name between two others is kept, because the position in the list is the number of the check. */
export function splitCheckNames(list = ''): string[] {
  const names = list.replace(/,+$/, '');
  return names ? names.split(',') : [];
}

/**
 * If each diary entry has a check of its own, all comments are in the first column, which gets the heading "Check Off".
 */
export const checkNoteHeadings = (checkNames = ''): string[] =>
  splitCheckNames(
    checkNames && !isSettingOn('SingleCheckOffByDiary') ? checkNames : checkNames.replace(/^[^,]*/, 'Check Off'),
  );
