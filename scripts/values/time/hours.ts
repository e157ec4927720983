import { MINUTES_PER_DAY, minutesBetween, normalizeTime, minutesSinceMidnight as ofDay } from './clock';

/** A number or its text; an empty text counts as 0. */
type Numeric = number | string;

const decToMinutes = (decimal: Numeric): string => (Number(decimal) * 60).toFixed(0);

function decToHours(decimal: Numeric): string {
  const minutes = Number(decimal) * 60;
  return (Math.trunc(minutes / 60) + (minutes % 60) / 100).toFixed(2);
}

const minutesToHours = (minutes: Numeric): string => decToHours(Number(minutes) / 60);

/** Minutes may go beyond 59: 1.75 is an hour and 75 minutes. */
function minutesOf(hoursAndMinutes: number): number {
  const whole = Math.floor(hoursAndMinutes);
  return whole * 60 + (hoursAndMinutes - whole) * 100;
}

const hoursToDec = (hoursAndMinutes: Numeric): number => minutesOf(Number(hoursAndMinutes)) / 60;

/** A duration as people write it, in the form h.mm: "8.30", "8,30" or "8:30". Nothing for what is none: no hour has 75 minutes. */
export function parseHours(typed: string): string | undefined {
  const [, whole = '', tens, colon] = /^(\d*)(?:[.,]([0-5]\d?)?|:([0-5]\d))?$/.exec(typed.trim()) ?? [];
  const minutes = (colon ?? tens ?? '').padEnd(2, '0');
  return /\d/.test(typed) && (whole || tens) ? `${Number(whole)}.${minutes}` : undefined;
}

export const toWholeMinutes = (decimal: Numeric): number => Math.round((Number(decimal) || 0) * 60);

/** Decimal hours from start to finish without the break, also past midnight; nothing where one of the two is no time. */
export function workedHours(start: string, finish: string, breaks: Numeric, day?: string): number | undefined {
  const [from, to] = [start, finish].map((time) => ofDay(normalizeTime(time)));
  if (from === undefined || to === undefined) return undefined;
  const span = minutesBetween(from, to < from ? to + MINUTES_PER_DAY : to, day);
  return Math.max(0, span - toWholeMinutes(breaks)) / 60;
}

/** Durations as decimal hours, as minutes, and in the form h.mm, where 1.30 is an hour and a half. */
export const hours = {
  minutesToDec: (minutes: Numeric): number => Number(minutes) / 60,
  decToMinutes,
  decToHours,
  minutesToHours,
  hoursToDec,
  hoursToMinutes: (hoursAndMinutes: Numeric): string => decToMinutes(hoursToDec(hoursAndMinutes)),
  displayDec(value: Numeric): string {
    const number = Number(value);
    return number.toFixed(Number.isInteger(number) ? 0 : 1);
  },
  // Offered by name; the app itself has no caller.
  /** "down" is for a value that has borrowed an hour as 100 minutes. */
  formatDec(hoursAndMinutes: Numeric, direction?: string): string {
    const value = Number(hoursAndMinutes) - (direction === 'down' ? 0.4 : 0);
    return minutesToHours(Math.round(minutesOf(value)));
  },
};
