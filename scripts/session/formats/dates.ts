import { type DateInput, plainDates } from '#values/time/dates';
import { parseDate } from '#values/time/parseDate';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';
import { current } from '../current';

const displayFormat = (): string => getSetting('DateDisplayFormat').value || 'DD/MM/YYYY';

/** The day and the month, in the order of the user's date format. */
function toShort(date?: DateInput, sourcePattern?: string): string {
  const userFormat = displayFormat();
  const isMonthFirst = userFormat.indexOf('D') > userFormat.indexOf('M');
  return plainDates.format(date, isMonthFirst ? 'MM/DD' : 'DD/MM', sourcePattern);
}

const isTwentyFourHourTime = (): boolean => varcheck.match(getSetting('Use24HourTime').value, 'yes');

/**
 * Returns the day of the login as an ISO date, because a night shift still works on yesterday's jobs after midnight.
 * For the time at which something happens, use `toIso`, which returns the real date.
 */
function workDay(offset = 0): string {
  const day = current.loginDate ? parseDate(current.loginDate, 'DD/MM/YYYY') : new Date();
  day.setDate(day.getDate() + offset);
  return plainDates.toIso(day);
}

export const dates = {
  ...plainDates,
  workDay,
  toShort,
  /** A range of days, such as "04/03-10/03". It can have any length. */
  stringWeek: (first: DateInput, last: DateInput): string => `${toShort(first)}-${toShort(last)}`,
  /** Returns an empty text if there is no date. */
  display: (date?: DateInput): string => (date ? plainDates.format(date, displayFormat()) : ''),
  displayFormat,
  /** The current time, such as "16:30" or "04:30 PM". */
  displayUserTime: (): string => plainDates.format(new Date(), isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm A'),
  isTwentyFourHourTime,
};
