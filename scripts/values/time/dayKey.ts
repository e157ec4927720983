/** What belongs to no job, but to a day, stands under its date, or a key that begins with it. A job's number may have dashes too. */
export const isDayKey = (key: string): boolean => /^\d{4}-\d\d-\d\d/.test(key);

/** A day's review is kept under its date, "2024-05-01"; further copies under "2024-05-01-1", "-2" and so on. */
export const dayKey = (day: string, copy: number): string => (copy ? `${day}-${copy}` : day);

export const copyNumberOf = (key: string): number => (isDayKey(key) && Number.parseInt(key.slice(11), 10)) || 0;

export const latestCopyNumber = (rows: readonly { rpidnumber: string }[]): number =>
  rows.reduce((latest, { rpidnumber }) => Math.max(latest, copyNumberOf(rpidnumber)), 0);
