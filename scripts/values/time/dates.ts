import dayjs from 'dayjs';
import { hours } from './hours';
import { parseDate } from './parseDate';

/** A text has the form "2024-03-05", unless its pattern is given. A missing date stands for now. */
export type DateInput = Date | string | null | undefined;

/** Formats a date by a pattern such as "DD/MM/YY". Returns an empty text for a text that isn't a date. */
function format(date: DateInput, pattern: string, sourcePattern?: string): string {
  const value = dayjs(date instanceof Date ? date : date ? parseDate(date, sourcePattern) : new Date());
  return value.isValid() ? value.format(pattern) : '';
}

/** Returns a function that formats dates by this pattern. `sourcePattern` is the pattern of the given text. */
const createFormatter = (pattern: string) => (date?: DateInput, sourcePattern?: string) =>
  format(date, pattern, sourcePattern);

/** How many days a week begins before or after the current one. */
const weekOffsets: Record<string, number | undefined> = { last: -7, next: 7 };

/**
 * Returns a day of the "last", "current" or "next" week. 0 is Sunday, with which the week begins, and 6 is Saturday.
 */
const dayOfWeek = (week: string | undefined, day: number): Date =>
  dayjs()
    .day((weekOffsets[week ?? ''] ?? 0) + day)
    .toDate();

const toIso = createFormatter('YYYY-MM-DD');

/**
 * Functions that format dates and calculate with them. They need no settings, so that web workers can use them, too.
 * `dates` of the session adds functions that depend on the user's settings.
 */
export const plainDates = {
  ...hours,
  format,
  toIso,
  toDefault: createFormatter('DD/MM/YY'), // the form in which most dates are stored
  toLong: createFormatter('DD/MM/YYYY'),
  toShortTime: createFormatter('HH:mm'),
  toLongTime: createFormatter('HH:mm:ss'),
  /** Returns a time in UTC with milliseconds, such as "240305101530045". A later time is greater, also as a text. */
  toToken: (date = new Date()): string => date.toISOString().replace(/\D/g, '').slice(2),
  /** Converts a stored date, such as "27/12/26", to an ISO date. */
  defToIso: (text?: string | null): string => toIso(text, 'DD/MM/YY'),
  /** Returns the present time, but so many days later, or earlier if the number is negative. */
  daysFromNow: (days: number): Date => dayjs().add(days, 'day').toDate(),
  // The app doesn't use these functions yet. Keep them and their names.
  /** Converts a stored date, such as "27/12/26", to a `Date`. */
  defToObject: (text?: string | null): Date => (text ? parseDate(text, 'DD/MM/YY') : new Date()),
  firstDayOfWeek: (week?: string): Date => dayOfWeek(week, 0),
  lastDayOfWeek: (week?: string): Date => dayOfWeek(week, 6),
};
