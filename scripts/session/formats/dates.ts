import { type DateInput, plainDates as fixed } from '#values/time/dates';
import { parseDate } from '#values/time/parseDate';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';
import { current } from '../current';

/** Each user has his own: 03/04 must not stand for another day after the next login. */
const displayFormat = (): string => getSetting('DateDisplayFormat').value || 'DD/MM/YYYY';

function toShort(date?: DateInput, sourcePattern?: string): string {
  const pattern = displayFormat();
  return fixed.format(date, pattern.indexOf('D') > pattern.indexOf('M') ? 'MM/DD' : 'DD/MM', sourcePattern);
}

const isTwentyFourHourTime = (): boolean => varcheck.match(getSetting('Use24HourTime').value, 'yes');

/**
 * The day whose work this is, in ISO form, or one so many days from it: that of the login, until a new day is begun.
 * After midnight a night shift still has the lists and the questions with which it began; only what happens has the
 * real date.
 */
function workDay(shift = 0): string {
  const day = current.loginDate ? parseDate(current.loginDate, 'DD/MM/YYYY') : new Date();
  day.setDate(day.getDate() + shift);
  return fixed.toIso(day);
}

export const dates = {
  ...fixed,
  workDay,
  toShort,
  stringWeek: (first: DateInput, last: DateInput): string => `${toShort(first)}-${toShort(last)}`,
  /** A date for the user's eyes; it follows his setting. */
  display: (date?: DateInput): string => (date ? fixed.format(date, displayFormat()) : ''),
  displayFormat,
  displayUserTime: (): string => fixed.format(new Date(), isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm A'),
  isTwentyFourHourTime,
};
