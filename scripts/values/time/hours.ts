import { MINUTES_PER_DAY, minutesBetween, minutesSinceMidnight, normalizeTime } from './clock';

/*
 * A duration of one and a half hours has three forms: decimal hours (1.5), minutes (90), and hours with minutes behind
 * the point (1.30).
 */

/** A number, also as text. An empty text counts as 0. */
type Numeric = number | string;

const decToMinutes = (decimalHours: Numeric): string => (Number(decimalHours) * 60).toFixed(0);

function decToHours(decimalHours: Numeric): string {
  const minutes = Number(decimalHours) * 60;
  return (Math.trunc(minutes / 60) + (minutes % 60) / 100).toFixed(2);
}

const minutesToHours = (minutes: Numeric): string => decToHours(Number(minutes) / 60);

/** Returns 90 for 1.30. There may be more than 59 minutes behind the point: 1.75 is an hour and 75 minutes. */
function countMinutes(hoursAndMinutes: number): number {
  const wholeHours = Math.floor(hoursAndMinutes);
  return wholeHours * 60 + (hoursAndMinutes - wholeHours) * 100;
}

const hoursToDec = (hoursAndMinutes: Numeric): number => countMinutes(Number(hoursAndMinutes)) / 60;

/**
 * Converts a typed duration, such as "8,30" or "8:30", to the form "8.30", which means 8 hours and 30 minutes. Returns
 * undefined for a text that isn't a duration, such as "8.75", because an hour has no 75 minutes.
 */
export function parseHours(typedText: string): string | undefined {
  const [, wholeHours = '', minutesAfterPoint, minutesAfterColon] =
    /^(\d*)(?:[.,]([0-5]\d?)?|:([0-5]\d))?$/.exec(typedText.trim()) ?? [];
  const minutes = (minutesAfterColon ?? minutesAfterPoint ?? '').padEnd(2, '0');
  const isDuration = /\d/.test(typedText) && (wholeHours || minutesAfterPoint);
  return isDuration ? `${Number(wholeHours)}.${minutes}` : undefined;
}

/** Returns the minutes of decimal hours. A text that isn't a number counts as 0. */
export const toWholeMinutes = (decimalHours: Numeric): number => Math.round((Number(decimalHours) || 0) * 60);

/**
 * Returns the worked hours between two times such as "08:00" and "16:30", without the break. Half an hour is 0.5. If
 * `finish` is earlier than `start`, it is on the next day. Returns undefined if a text isn't a time.
 */
export function workedHours(start: string, finish: string, breakHours: Numeric, day?: string): number | undefined {
  const [startMinute, endMinute] = [start, finish].map((time) => minutesSinceMidnight(normalizeTime(time)));
  if (startMinute === undefined || endMinute === undefined) return undefined;
  const isAfterMidnight = endMinute < startMinute;
  const minutes = minutesBetween(startMinute, isAfterMidnight ? endMinute + MINUTES_PER_DAY : endMinute, day);
  return Math.max(0, minutes - toWholeMinutes(breakHours)) / 60;
}

/**
 * Converts durations between three forms. One and a half hours are 90 "minutes", 1.5 as decimal hours ("dec"), and 1.30
 * as "hours" with the minutes behind the point.
 */
export const hours = {
  minutesToDec: (minutes: Numeric): number => Number(minutes) / 60,
  decToMinutes, // 1.5 becomes "90"
  decToHours, // 1.5 becomes "1.30"
  minutesToHours, // 90 becomes "1.30"
  hoursToDec, // 1.3 becomes 1.5
  hoursToMinutes: (hoursAndMinutes: Numeric): string => decToMinutes(hoursToDec(hoursAndMinutes)),
  /** Returns a number with one decimal, or without decimals if it is a whole number. */
  displayDec(value: Numeric): string {
    const number = Number(value);
    return number.toFixed(Number.isInteger(number) ? 0 : 1);
  },
  // The app doesn't call this function. Other software calls it by name.
  /**
   * Corrects a duration with more than 59 minutes behind the point: 1.75 becomes 2.15. After a subtraction such as 2.30
   * − 0.45 = 1.85, an hour counts as 100 minutes. With the direction "down", this is corrected to 1.45.
   */
  formatDec(hoursAndMinutes: Numeric, direction?: string): string {
    const value = Number(hoursAndMinutes) - (direction === 'down' ? 0.4 : 0);
    return minutesToHours(Math.round(countMinutes(value)));
  },
};
