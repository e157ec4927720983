import { storage } from '#device/storage';
import { renumberDrafts } from '#session/draftStore';
import { serverNumbers } from '#session/serverNumbers';
import type { ConditionValue } from './comparisons';
import { isTemporaryDiaryId } from './temporaryDiaryIds';

/*
 * A job that was created on this device has a temporary number until the server gives it another one. A page that was
 * opened before may still use the temporary number. So the database replaces it in everything that such a page reads or
 * saves. The same is done for the IDs of diary entries.
 */

/** The columns that refer to jobs and diary entries. */
const numberColumns = new Set(['rnumber', 'rpidnumber', 'enumber', 'sfk', 'ddid', 'clcredid']);

/** Whether a job still has a temporary number, such as "900001". The server replaces it. */
export const isTemporaryJobNumber = (number: string): boolean => /^9\d{5}$/.test(number);

/**
 * Renames what the device has stored about a job outside the database, because the job has got a new number. The number
 * is a part of the storage key, between slashes, such as "notes/900001".
 */
function renameStoredKeys(temporaryNumber: string, newNumber: string): void {
  for (const key of storage.keys()) {
    const parts = key.split('/');
    if (!parts.includes(temporaryNumber)) continue;
    const newKey = parts.map((part) => (part === temporaryNumber ? newNumber : part)).join('/');
    storage.set(newKey, storage.get(key) ?? '');
    storage.remove(key);
  }
}

/**
 * Remembers which number the server has given to a job or diary entry. From now on, the temporary number means the same
 * job or entry as the new one.
 */
export function recordServerNumber(temporaryNumber: string, newNumber: string): void {
  serverNumbers.set(temporaryNumber, newNumber);
  renameStoredKeys(temporaryNumber, newNumber);
  renumberDrafts();
}

/**
 * A restored backup contains jobs with these numbers. So the numbers mean these jobs now, and no longer the renumbered
 * ones.
 */
export function forgetServerNumbers(numbers: readonly unknown[]): void {
  for (const number of numbers) serverNumbers.delete(String(number));
}

/** Returns temporary numbers that no new job may get, because an open page may still use them for another job. */
export const replacedJobNumbers = (): string[] => [...serverNumbers.keys()].filter((key) => !isTemporaryDiaryId(key));

/**
 * Returns the number that a job has now, if the server has replaced the given one. Otherwise, returns the given one.
 */
export const latestJobNumber = <V>(number: V): V | string => serverNumbers.get(number as string) ?? number;

/** Replaces temporary numbers in the value of a condition. */
export function updateNumbersInCondition(column: string, value: ConditionValue): ConditionValue {
  if (!serverNumbers.size || !numberColumns.has(column)) return value;
  return Array.isArray(value) ? value.map(latestJobNumber) : latestJobNumber(value);
}

/**
 * Returns a row in which temporary numbers of jobs and diary entries are replaced by those that the server has given in
 * the meantime. If a number was replaced, also leaves out the column `rnum`. It contains the number of the job in
 * another form, and the server has already set it.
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
