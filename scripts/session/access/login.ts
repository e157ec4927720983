import { http } from '#device/http';
import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';
import { parseDate } from '#values/time/parseDate';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';
import { current } from '../current';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

const userName = (): string => storage.get('loginUsername') ?? '';

/**
 * The day of whoever signs in or works now. Who works through the night goes on with his, also where the phone starts anew:
 * until it has rested for six hours, or it is six. Nobody sleeps less, and it may be in a pocket for half the night. A
 * colleague takes it over at once; who finds it lying there, or comes towards the morning, begins a day of his own.
 */
export function loginDay(): string {
  const [day, time, ...name] = (storage.get('lastUse') ?? '').split(' ');
  const [end, rest] = name.join(' ') === userName() ? [6, 6] : [4, 1];
  const isNight = new Date().getHours() < end && Date.now() - Number(time) < rest * HOUR;
  return isNight && day === plainDates.toLong(plainDates.daysFromNow(-1)) ? day : plainDates.toLong();
}

/** A login lasts for its day. */
export const isLoggedIn = (day = current.loginDate): boolean => day === loginDay();

/** Somebody works with the device. Answers whether his day still lasts. */
export function recordActivity(): boolean {
  if (isLoggedIn()) storage.set('lastUse', `${current.loginDate} ${Date.now()} ${userName()}`);
  return isLoggedIn();
}

/** A clock that was set by hand may lack the summer time, and be some minutes off besides: no night shift ends for that. */
const SLACK = 2 * 60 * 60 * 1000;

/** Whether all that is entered now would stand on another day than today, as far as the office has told which day it is. */
export const isDeviceDateWrong = (): boolean =>
  Math.abs(http.clockGap()) > SLACK && plainDates.toIso() !== plainDates.toIso(http.serverTime());

/** False while the first download of the codes has begun but not ended. */
export const hasCodesSynced = (): boolean => storage.get('codesSynced') !== 'NO';

/** Whole days by the clock on the wall: the day on which the clocks change counts as one. This device's may be wrong. */
function daysSince(then: Date): number {
  const now = http.serverTime();
  const clocks = (now.getTimezoneOffset() - then.getTimezoneOffset()) * 60_000;
  return Math.trunc((now.getTime() - then.getTime() - clocks) / DAY);
}

function isOlderThan(setting: string, text: string, pattern: string): boolean {
  const limit = getSetting(setting).value;
  if (!text || !varcheck.isNum(limit) || Number(limit) === 0) return false;
  return daysSince(parseDate(text, pattern)) > Number(limit);
}

/** Whether a job with this sync token has gone without a sync for longer than the office allows. */
export const needsSync = (token: string): boolean => isOlderThan('CheckSyncDate', token, 'YYMMDDHHmmssSSS');

/** Whether a job of this ISO date has been on the device for longer than the office wants. */
export const needsDelete = (date: string): boolean => isOlderThan('RemoveJobsFromDeviceAfterXDays', date, 'YYYY-MM-DD');
