import { http } from '#device/http';
import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';
import { parseDate } from '#values/time/parseDate';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';
import { current } from '../current';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

const getUserName = (): string => storage.get('loginUsername') ?? '';

/**
 * This is today, except during a night shift, which counts for the day on which it began.
 *
 * After midnight, the shift continues until 6 o'clock, unless the user hasn't used the phone for 6 hours. Then they
 * have probably slept and begin a new day. If somebody else uses the phone now, they only continue the shift before 4
 * o'clock and within an hour after the last use.
 */
export function currentWorkingDay(): string {
  const [lastDay, lastTime, ...lastName] = (storage.get('lastUse') ?? '').split(' ');
  const isSameUser = lastName.join(' ') === getUserName();
  const endHour = isSameUser ? 6 : 4;
  const maxHoursSinceUse = isSameUser ? 6 : 1;
  const isNightShift = new Date().getHours() < endHour && Date.now() - Number(lastTime) < maxHoursSinceUse * HOUR;
  const yesterday = plainDates.toLong(plainDates.daysFromNow(-1));
  return isNightShift && lastDay === yesterday ? lastDay : plainDates.toLong();
}

/** A login is only valid for one working day. */
export const isLoggedIn = (day = current.loginDate): boolean => day === currentWorkingDay();

/**
 * Call this regularly while the user uses the device. Otherwise, their login ends at midnight, even during a night
 * shift. Returns whether the login is still valid.
 */
export function extendLoginIfValid(): boolean {
  if (isLoggedIn()) storage.set('lastUse', `${current.loginDate} ${Date.now()} ${getUserName()}`);
  return isLoggedIn();
}

/**
 * In milliseconds. A clock may be wrong by an hour because of summer time, and by some minutes if it was set by hand.
 */
const MAX_CLOCK_GAP = 2 * 60 * 60 * 1000;

/** If this is true, everything that is entered now would get the wrong date. */
export const isDeviceDateWrong = (): boolean =>
  Math.abs(http.clockGap()) > MAX_CLOCK_GAP && plainDates.toIso() !== plainDates.toIso(http.serverTime());

/** Returns false if the first download of the reference data was started, but not completed. */
export const hasCodesSynced = (): boolean => storage.get('codesSynced') !== 'NO';

/**
 * A day on which summer time begins or ends counts as one day, although it has 23 or 25 hours. Today's date is the
 * server's, because the device's may be wrong.
 */
function daysSince(date: Date): number {
  const now = http.serverTime();
  const clockChange = (now.getTimezoneOffset() - date.getTimezoneOffset()) * 60_000;
  return Math.trunc((now.getTime() - date.getTime() - clockChange) / DAY);
}

function isOlderThanLimit(limitSetting: string, date: string, pattern: string): boolean {
  const limit = getSetting(limitSetting).value;
  if (!date || !varcheck.isNum(limit) || Number(limit) === 0) return false;
  return daysSince(parseDate(date, pattern)) > Number(limit);
}

/** Whether a job with this sync token was last updated longer ago than the office allows. */
export const needsSync = (token: string): boolean => isOlderThanLimit('CheckSyncDate', token, 'YYMMDDHHmmssSSS');

/** Whether a job with this date is so old that it should be removed from the device. */
export const needsDelete = (date: string): boolean =>
  isOlderThanLimit('RemoveJobsFromDeviceAfterXDays', date, 'YYYY-MM-DD');
