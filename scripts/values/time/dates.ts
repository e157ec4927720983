import dayjs from 'dayjs';
import { hours } from './hours';
import { parseDate } from './parseDate';

/** A text has the form "2024-03-05", unless its pattern is given. A missing date stands for now. */
export type DateInput = Date | string | null | undefined;

/** Returns an empty text for a text that isn't a date. */
function format(date: DateInput, pattern: string, sourcePattern?: string): string {
  const value = dayjs(date instanceof Date ? date : date ? parseDate(date, sourcePattern) : new Date());
  return value.isValid() ? value.format(pattern) : '';
}

const createFormatter = (pattern: string) => (date?: DateInput, sourcePattern?: string) =>
  format(date, pattern, sourcePattern);

/** In days. */
const weekOffsets: Record<string, number | undefined> = { last: -7, next: 7 };

/** 0 is Sunday, with which the week begins, and 6 is Saturday. */
const dayOfWeek = (week: string | undefined, day: number): Date =>
  dayjs()
    .day((weekOffsets[week ?? ''] ?? 0) + day)
    .toDate();

const toIso = createFormatter('YYYY-MM-DD');

/** These need no settings, so that web workers can use them, too. `dates` of the session adds those that do. */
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
  /** "27/12/26" becomes "2026-12-27". */
  defToIso: (text?: string | null): string => toIso(text, 'DD/MM/YY'),
  daysFromNow: (days: number): Date => dayjs().add(days, 'day').toDate(),
  // The app doesn't use these functions yet. Keep them and their names.
  defToObject: (text?: string | null): Date => (text ? parseDate(text, 'DD/MM/YY') : new Date()),
  firstDayOfWeek: (week?: string): Date => dayOfWeek(week, 0),
  lastDayOfWeek: (week?: string): Date => dayOfWeek(week, 6),
};
