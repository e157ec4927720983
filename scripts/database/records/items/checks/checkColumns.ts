import type { Remcost } from '#database/rows';
import { isSettingOn } from '#session/codes';

/** The number of checks, such as "Loading" and "Delivery", that a job can have. */
export const MAX_CHECKS = 10;

export type CheckColumn = Extract<keyof Remcost, `rcmark${string}`>;

/** Returns the columns in which an item keeps the result of a check. Checks are numbered from 1. */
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

/** Whether a column says if an item was found: in one of the job's checks, or in the check of a single diary entry. */
export const isCheckResultColumn = (column: string): boolean => /^(rcmarkoff\d+|clcheckedoff)$/.test(column);

/** Returns all numbers from the first to the last check. */
export const numbersOfChecks = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

/** The columns that say whether an item was found, from `rcmarkoff1` to `rcmarkoff10`. */
export const checkResultColumns = numbersOfChecks(1, MAX_CHECKS).map(
  (checkNumber) => columnsOfCheck(checkNumber).result,
);

/**
 * Splits a list such as "Loading,Delivery". An empty name between two others stays, because a check's number is its
 * position in the list.
 */
export function splitCheckNames(list = ''): string[] {
  const names = list.replace(/,+$/, '');
  return names ? names.split(',') : [];
}

/**
 * Returns the headings for the comments that the crew has made in the checks, in the order of the checks. If the office
 * has a separate check for each diary entry, all comments are in the first column, and its heading is "Check Off".
 */
export const checkNoteHeadings = (checkNames = ''): string[] =>
  splitCheckNames(
    checkNames && !isSettingOn('SingleCheckOffByDiary') ? checkNames : checkNames.replace(/^[^,]*/, 'Check Off'),
  );
