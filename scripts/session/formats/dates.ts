import { type DateInput, plainDates } from '#values/time/dates';
import { parseDate } from '#values/time/parseDate';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';
import { current } from '../current';

/** Returns the user's date format, such as "DD/MM/YYYY". */
const displayFormat = (): string => getSetting('DateDisplayFormat').value || 'DD/MM/YYYY';

/** Returns the day and the month, in the order of the user's date format. */
function toShort(date?: DateInput, sourcePattern?: string): string {
  const userFormat = displayFormat();
  const isMonthFirst = userFormat.indexOf('D') > userFormat.indexOf('M');
  return plainDates.format(date, isMonthFirst ? 'MM/DD' : 'DD/MM', sourcePattern);
}

const isTwentyFourHourTime = (): boolean => varcheck.match(getSetting('Use24HourTime').value, 'yes');

/**
 * Returns the current working day as an ISO date, such as "2024-03-05", plus `offset` days. The working day is the day
 * of the login, because a night shift still works on yesterday's jobs after midnight. For the time at which something
 * happens, use `toIso`, which returns the real date.
 */
function workDay(offset = 0): string {
  const day = current.loginDate ? parseDate(current.loginDate, 'DD/MM/YYYY') : new Date();
  day.setDate(day.getDate() + offset);
  return plainDates.toIso(day);
}

/** Functions that format dates and times according to the user's settings, and calculate with them. */
export const dates = {
  ...plainDates,
  workDay,
  toShort,
  /** Returns a range of days, such as "04/03-10/03". It can have any length. */
  stringWeek: (first: DateInput, last: DateInput): string => `${toShort(first)}-${toShort(last)}`,
  /** Returns a date in the user's format, or an empty text if there is none. */
  display: (date?: DateInput): string => (date ? plainDates.format(date, displayFormat()) : ''),
  displayFormat,
  /** Returns the current time in the user's format, such as "16:30" or "04:30 PM". */
  displayUserTime: (): string => plainDates.format(new Date(), isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm A'),
  isTwentyFourHourTime,
};
