import { storage } from '#device/storage';
import { given } from '#session/givenNumbers';
import { renameUnfinished } from '#session/unfinishedEntries';
import type { ConditionValue } from './comparisons';
import { isOwnEntryKey } from './entryKeys';

/*
 * A job made on the device goes by a number of the device's own until the office gives it another. A screen that was
 * opened before still holds the first one: whatever it reads or saves under it is meant for the same job. So do the
 * diary entries that were made here.
 */

const columns = new Set(['rnumber', 'rpidnumber', 'enumber', 'sfk', 'ddid', 'clcredid']);

/** Whether it is the office's to replace. */
export const isOwnNumber = (number: string): boolean => /^9\d{5}$/.test(number);

/** What the device keeps beside the database of a job has its number as a part of the key, between slashes. */
function moveNotes(first: string, number: string): void {
  for (const key of storage.keys()) {
    const parts = key.split('/');
    if (!parts.includes(first)) continue;
    storage.set(parts.map((part) => (part === first ? number : part)).join('/'), storage.get(key) ?? '');
    storage.remove(key);
  }
}

export function renumberJob(first: string, number: string): void {
  given.set(first, number);
  moveNotes(first, number);
  renameUnfinished();
}

/** A backup has brought others under these: a number that stands in the table means what stands there. */
export function restoreNumbers(numbers: readonly unknown[]): void {
  for (const number of numbers) given.delete(String(number));
}

/** Numbers that no other new job may have while somebody could still mean the old one. */
export const firstNumbers = (): string[] => [...given.keys()].filter((key) => !isOwnEntryKey(key));

/** The number under which a job stands now. */
export const presentNumber = <V>(number: V): V | string => given.get(number as string) ?? number;

export function presentNumbers(column: string, value: ConditionValue): ConditionValue {
  if (!given.size || !columns.has(column)) return value;
  return Array.isArray(value) ? value.map(presentNumber) : presentNumber(value);
}

/** `rnum` repeats the number in a form of the office's own. */
export function underPresentNumber<R extends object>(row: R): R {
  const isOld = ([column, value]: [string, unknown]) => columns.has(column) && given.has(value as string);
  const old = given.size ? Object.entries(row).filter(isOld) : [];
  if (!old.length) return row;
  const { rnum: _, ...others } = row as R & { rnum?: string };
  return Object.assign(others, Object.fromEntries(old.map(([column, value]) => [column, presentNumber(value)]))) as R;
}
