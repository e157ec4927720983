import { isDayKey } from '#values/time/dayKey';

/** A day's review is kept under its date, "2024-05-01"; further copies under "2024-05-01-1", "-2" and so on. */
export const dayKey = (day: string, copy: number): string => (copy ? `${day}-${copy}` : day);

export const copyOf = (key: string): number => (isDayKey(key) && Number.parseInt(key.slice(11), 10)) || 0;

export const latestCopy = (rows: readonly { rpidnumber: string }[]): number =>
  rows.reduce((latest, { rpidnumber }) => Math.max(latest, copyOf(rpidnumber)), 0);
