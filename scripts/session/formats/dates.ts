import { type DateInput, dates as fixed } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';

/** Each user has his own: 03/04 must not stand for another day after the next login. */
const displayFormat = (): string => getSetting('DateDisplayFormat').value || 'DD/MM/YYYY';

function toShort(date?: DateInput, sourcePattern?: string): string {
  const pattern = displayFormat();
  return fixed.format(date, pattern.indexOf('D') > pattern.indexOf('M') ? 'MM/DD' : 'DD/MM', sourcePattern);
}

const isTwentyFourHourTime = (): boolean => varcheck.match(getSetting('Use24HourTime').value, 'yes');

export const dates = {
  ...fixed,
  toShort,
  stringWeek: (first: DateInput, last: DateInput): string => `${toShort(first)}-${toShort(last)}`,
  /** A date for the user's eyes; it follows his setting. */
  display: (date?: DateInput): string => (date ? fixed.format(date, displayFormat()) : ''),
  displayFormat,
  displayUserTime: (): string => fixed.format(new Date(), isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm A'),
  isTwentyFourHourTime,
};
