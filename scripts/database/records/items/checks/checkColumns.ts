import type { JobLine } from '#database/rows';
import { isSettingOn } from '#session/codes';

/**
 * The largest number of inventory checks that a job can have. A check is one pass over all items, such as "Loading" or
 * "Delivery".
 */
export const MAX_CHECKS = 10;

export type CheckColumn = Extract<keyof JobLine, `rcmark${string}`>;

/**
 * Returns the names of the columns in which an item stores its result in an inventory check, such as "Loading". The
 * checks of a job are numbered from 1 to 10, and each has its own columns.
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

/** Whether a column belongs to an inventory check. */
export const isCheckColumn = (column: string): column is CheckColumn => column.startsWith('rcmark');

/**
 * Whether a column contains the result of an item, such as "found", in an inventory check of the job (`rcmarkoff1`) or
 * of a diary entry (`clcheckedoff`).
 */
export const isCheckResultColumn = (column: string): boolean => /^(rcmarkoff\d+|clcheckedoff)$/.test(column);

/** Returns the numbers from the first to the last inventory check, such as [1, 2, 3]. */
export const numbersOfChecks = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

/** The columns with the results of an item in the ten inventory checks, from `rcmarkoff1` to `rcmarkoff10`. */
export const checkResultColumns = numbersOfChecks(1, MAX_CHECKS).map(
  (checkNumber) => columnsOfCheck(checkNumber).result,
);

/**
 * Splits the names of a job's inventory checks, such as "Loading,Delivery". An empty name between two others is kept,
 * because the position in the list is the number of the check.
 */
export function splitCheckNames(list = ''): string[] {
  const names = list.replace(/,+$/, '');
  return names ? names.split(',') : [];
}

/**
 * Returns the headings for the crew's comments on an item: the names of the job's inventory checks, such as "Loading".
 * If the company has a separate check for each diary entry, all comments are in the first column, which gets the
 * heading "Check Off".
 */
export const checkNoteHeadings = (checkNames = ''): string[] =>
  splitCheckNames(
    checkNames && !isSettingOn('SingleCheckOffByDiary') ? checkNames : checkNames.replace(/^[^,]*/, 'Check Off'),
  );
