import dayjs from 'dayjs';
import { hours } from './hours';
import { parseDate } from './parseDate';

/** A text is ISO 8601 unless its pattern is given; nothing at all means now. */
export type DateInput = Date | string | null | undefined;

/** A text that is no date gives the empty text. */
function format(date: DateInput, pattern: string, sourcePattern?: string): string {
  const value = dayjs(date instanceof Date ? date : date ? parseDate(date, sourcePattern) : new Date());
  return value.isValid() ? value.format(pattern) : '';
}

const inForm = (pattern: string) => (date?: DateInput, sourcePattern?: string) => format(date, pattern, sourcePattern);

const sundays: Record<string, number | undefined> = { last: -7, next: 7 };
const dayOfWeek = (week: string | undefined, day: number): Date =>
  dayjs()
    .day((sundays[week ?? ''] ?? 0) + day)
    .toDate();

const toIso = inForm('YYYY-MM-DD');

/** The dates that need no setting, for every thread; the session's `dates` adds those that the user's settings shape. */
export const plainDates = {
  ...hours,
  format,
  toIso,
  toDefault: inForm('DD/MM/YY'),
  toLong: inForm('DD/MM/YYYY'),
  toShortTime: inForm('HH:mm'),
  toLongTime: inForm('HH:mm:ss'),
  /** To the millisecond and in UTC: tokens of one device sort in time order. */
  toToken: (date = new Date()): string => date.toISOString().replace(/\D/g, '').slice(2),
  defToIso: (text?: string | null): string => toIso(text, 'DD/MM/YY'),
  /** So many days from now by the calendar; before now when negative. */
  daysFromNow: (days: number): Date => dayjs().add(days, 'day').toDate(),
  // Offered by name; the app itself has no caller.
  defToObject: (text?: string | null): Date => (text ? parseDate(text, 'DD/MM/YY') : new Date()),
  firstDayOfWeek: (week?: string): Date => dayOfWeek(week, 0),
  lastDayOfWeek: (week?: string): Date => dayOfWeek(week, 6),
};
