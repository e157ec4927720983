import { storage } from '#device/storage';
import { renumberDrafts } from '#session/draftStore';
import { officeNumbers } from '#session/officeNumbers';
import type { ConditionValue } from './comparisons';
import { isTemporaryEntryId } from './temporaryEntryIds';

/*
 * A job made on the device goes by a number of the device's own until the office gives it another. A screen that was
 * opened before still holds the first one: whatever it reads or saves under it is meant for the same job. So do the
 * diary entries that were made here.
 */

const columns = new Set(['rnumber', 'rpidnumber', 'enumber', 'sfk', 'ddid', 'clcredid']);

/** Whether it is the office's to replace. */
export const isTemporaryJobNumber = (number: string): boolean => /^9\d{5}$/.test(number);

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
  officeNumbers.set(first, number);
  moveNotes(first, number);
  renumberDrafts();
}

/** A backup has brought others under these: a number that stands in the table means what stands there. */
export function forgetOfficeNumbers(numbers: readonly unknown[]): void {
  for (const number of numbers) officeNumbers.delete(String(number));
}

/** Numbers that no other new job may have while somebody could still mean the old one. */
export const replacedJobNumbers = (): string[] => [...officeNumbers.keys()].filter((key) => !isTemporaryEntryId(key));

/** The number under which a job stands now. */
export const latestJobNumber = <V>(number: V): V | string => officeNumbers.get(number as string) ?? number;

export function updateNumbersInCondition(column: string, value: ConditionValue): ConditionValue {
  if (!officeNumbers.size || !columns.has(column)) return value;
  return Array.isArray(value) ? value.map(latestJobNumber) : latestJobNumber(value);
}

/** `rnum` repeats the number in a form of the office's own. */
export function updateNumbersInRow<R extends object>(row: R): R {
  const isOld = ([column, value]: [string, unknown]) => columns.has(column) && officeNumbers.has(value as string);
  const old = officeNumbers.size ? Object.entries(row).filter(isOld) : [];
  if (!old.length) return row;
  const { rnum: _, ...others } = row as R & { rnum?: string };
  return Object.assign(others, Object.fromEntries(old.map(([column, value]) => [column, latestJobNumber(value)]))) as R;
}
