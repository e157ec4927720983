import { storage } from '#device/storage';
import { renumberDrafts } from '#session/draftStore';
import { serverNumbers } from '#session/serverNumbers';
import type { ConditionValue } from './comparisons';
import { isTemporaryDiaryId } from './temporaryDiaryIds';

/*
 * A job that was created on this device has a temporary number until the office gives it another one. A page that was
 * opened before may still use the temporary number. So the database replaces it in everything that such a page reads or
 * saves. The same is done for the IDs of diary entries.
 */

const numberColumns = new Set(['rnumber', 'rpidnumber', 'enumber', 'sfk', 'ddid', 'clcredid']);

/** Whether a job still has a temporary number, such as "900001". The office replaces it. */
export const isTemporaryJobNumber = (number: string): boolean => /^9\d{5}$/.test(number);

/**
 * Renames what the device has stored about a job beside the database. The number of the job is a part of its key,
 * between slashes, such as "notes/900001".
 */
function renameStoredKeys(temporaryNumber: string, officeNumber: string): void {
  for (const key of storage.keys()) {
    const parts = key.split('/');
    if (!parts.includes(temporaryNumber)) continue;
    const newKey = parts.map((part) => (part === temporaryNumber ? officeNumber : part)).join('/');
    storage.set(newKey, storage.get(key) ?? '');
    storage.remove(key);
  }
}

/**
 * Remembers which number the office has given to a job or diary entry. From now on, the temporary one means the same.
 */
export function recordServerNumber(temporaryNumber: string, officeNumber: string): void {
  serverNumbers.set(temporaryNumber, officeNumber);
  renameStoredKeys(temporaryNumber, officeNumber);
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
 * Returns the number that a job has now, if the office has replaced the given one. Otherwise, returns the given one.
 */
export const latestJobNumber = <V>(number: V): V | string => serverNumbers.get(number as string) ?? number;

/** Replaces temporary numbers in the value of a condition. */
export function updateNumbersInCondition(column: string, value: ConditionValue): ConditionValue {
  if (!serverNumbers.size || !numberColumns.has(column)) return value;
  return Array.isArray(value) ? value.map(latestJobNumber) : latestJobNumber(value);
}

/**
 * Returns a row with the latest numbers. If any was replaced, the column `rnum` is left out. It contains the number in
 * another form, and the office has already set it.
 */
export function updateNumbersInRow<R extends object>(row: R): R {
  const isReplaced = ([column, value]: [string, unknown]) =>
    numberColumns.has(column) && serverNumbers.has(value as string);
  const replacedEntries = serverNumbers.size ? Object.entries(row).filter(isReplaced) : [];
  if (!replacedEntries.length) return row;
  const { rnum: _, ...otherValues } = row as R & { rnum?: string };
  const latestNumbers = replacedEntries.map(([column, value]) => [column, latestJobNumber(value)]);
  return Object.assign(otherValues, Object.fromEntries(latestNumbers)) as R;
}
