/*
 * Reviews, tasks and files usually belong to a job, and have its number in the column `rpidnumber`. Those of a day have
 * a day key in this place: the date, such as "2024-05-01".
 */

/** Looks for a whole date, because the number of a job may also contain dashes. */
export const isDayKey = (key: string): boolean => /^\d{4}-\d\d-\d\d/.test(key);

/** If a review of a day is repeated, the copies have "2024-05-01-1", "-2" and so on. */
export const dayKey = (day: string, copyNumber: number): string => (copyNumber ? `${day}-${copyNumber}` : day);

/** Returns 2 for the key "2024-05-01-2", and 0 for the first review of a day and for jobs. */
export const copyNumberOf = (key: string): number => (isDayKey(key) && Number.parseInt(key.slice(11), 10)) || 0;

export const latestCopyNumber = (rows: readonly { rpidnumber: string }[]): number =>
  rows.reduce((latestNumber, { rpidnumber }) => Math.max(latestNumber, copyNumberOf(rpidnumber)), 0);
