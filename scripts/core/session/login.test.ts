/*
 * Checks the age limits of jobs, the end of a login and the job banner, with the clock held at
 * noon on 10 March 2024. An age test first puts its limit among the codes, then passes in only a
 * token or a date.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { storage } from '../../device/storage';
import { jobBanner } from './chrome';
import { fillCodes } from './codes';
import { current, setCurrentDefaults, setDiary, setRemoval } from './current';
import { isLoggedIn, needsDelete, needsSync } from './login';
import { blankRow, type CodeRow, type DiaryRow, type RemovalRow } from './rows';

const limit = (ccode: string, cvalue: string) => fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue })]);

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 10, 12) }));
afterEach(() => void vi.useRealTimers());

describe('the age of a job', () => {
  // With a limit of 3, a sync is due once four full days have passed: one second more gives true,
  // one second less gives false.
  it.each([
    ['3', '240306115959000', true],
    ['3', '240306120001000', false],
    ['0', '240106120001000', false],
    ['never', '240106120001000', false],
    ['3', '', false],
  ])('with a limit of %s days and the token "%s" it needs a sync: %s', (days, token, answer) => {
    limit('CheckSyncDate', days);
    expect(needsSync(token)).toBe(answer);
  });

  it('may leave the device only when it is older than the limit', () => {
    limit('RemoveJobsFromDeviceAfterXDays', '30');
    // 2024 is a leap year, so 8 February is 31 days back and 9 February exactly 30, which is not
    // yet over the limit.
    expect([needsDelete('2024-02-08'), needsDelete('2024-02-09')]).toEqual([true, false]);
  });
});

it('a login ends at midnight', () => {
  // The day comes first: this is 10 March.
  storage.set('loginDate', '10/03/2024');
  setCurrentDefaults();
  expect(isLoggedIn()).toBe(true);
  vi.setSystemTime(new Date(2024, 2, 11, 0, 1));
  expect(isLoggedIn()).toBe(false);
});

describe('the current job', () => {
  const job = (rnumber: string, rlast: string) => blankRow<RemovalRow>({ rnumber, rlast });

  it('names itself in the banner, with what is done there today', () => {
    setDiary([blankRow<DiaryRow>({ rpidnumber: '1001', dddesc: 'Pack' })]);
    setRemoval(job('1001', 'Smith'));
    expect(jobBanner.value).toBe('1001 - Smith - Pack');
    // The diary entry belongs to 1001, so "Pack" must not follow to another job.
    setRemoval(job('1002', 'Jones'));
    expect(jobBanner.value).toBe('1002 - Jones');
    expect(current.diary.ddid).toBe('');
    setRemoval(job('1003', ''));
    expect(jobBanner.value).toBe('');
  });
});
