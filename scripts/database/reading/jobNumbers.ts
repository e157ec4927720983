import { storage } from '#device/storage';
import { renumberDrafts } from '#session/draftStore';
import { serverNumbers } from '#session/serverNumbers';
import type { ConditionValue } from './comparisons';
import { isTemporaryDiaryId } from './temporaryDiaryIds';

/*
 * A job that was created on this device has a temporary number, such as "900001", until the server gives it another
 * one. A page that was opened before may still use the temporary number. So the database replaces it in everything that
 * such a page reads or saves. The same is done for the IDs of diary entries.
 */

/** The columns that refer to jobs and diary entries. */
const numberColumns = new Set(['rnumber', 'rpidnumber', 'enumber', 'sfk', 'ddid', 'clcredid']);

export const isTemporaryJobNumber = (number: string): boolean => /^9\d{5}$/.test(number);

/** Some storage keys contain the number of a job, such as "erroneousScans/900001". */
function renameStoredKeys(temporaryNumber: string, newNumber: string): void {
  for (const key of storage.keys()) {
    const parts = key.split('/');
    if (!parts.includes(temporaryNumber)) continue;
    const newKey = parts.map((part) => (part === temporaryNumber ? newNumber : part)).join('/');
    storage.set(newKey, storage.get(key) ?? '');
    storage.remove(key);
  }
}

export function recordServerNumber(temporaryNumber: string, newNumber: string): void {
  serverNumbers.set(temporaryNumber, newNumber);
  renameStoredKeys(temporaryNumber, newNumber);
  renumberDrafts();
}

/** If a restored backup contains jobs with these temporary numbers, the numbers no longer mean the renumbered jobs. */
export function forgetServerNumbers(numbers: readonly unknown[]): void {
  for (const number of numbers) serverNumbers.delete(String(number));
}

/** No new job may get these temporary numbers, because an open page may still use them for another job. */
export const replacedJobNumbers = (): string[] => [...serverNumbers.keys()].filter((key) => !isTemporaryDiaryId(key));

export const latestJobNumber = <V>(number: V): V | string => serverNumbers.get(number as string) ?? number;

export function updateNumbersInCondition(column: string, value: ConditionValue): ConditionValue {
  if (!serverNumbers.size || !numberColumns.has(column)) return value;
  return Array.isArray(value) ? value.map(latestJobNumber) : latestJobNumber(value);
}

/**
 * If a number was replaced, also leaves out the column `rnum`, which has the number of the job in another form. The
 * server has already set this column.
 */
export function updateNumbersInRow<R extends object>(row: R): R {
  if (!serverNumbers.size) return row;
  const outdatedNumbers = Object.entries(row).filter(
    ([column, value]) => numberColumns.has(column) && serverNumbers.has(value),
  );
  if (!outdatedNumbers.length) return row;
  const latestNumbers = outdatedNumbers.map(([column, number]) => [column, latestJobNumber(number)]);
  const { rnum: _, ...otherValues } = row as R & { rnum?: string };
  return Object.assign(otherValues, Object.fromEntries(latestNumbers)) as R;
}
