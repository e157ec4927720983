import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { fillCodes } from '../codes.fixture';
import { current } from '../current';
import { dates } from '../formats/dates';
import { blankRow, type CodeRow } from '../rows';
import { loginDay, needsDelete, needsSync, recordActivity } from './login';

const limit = (ccode: string, cvalue: string) => fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue })]);

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 10, 12) }));
afterEach(() => void vi.useRealTimers().restoreAllMocks());

describe('the age of a job', () => {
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
    expect([needsDelete('2024-02-08'), needsDelete('2024-02-09')]).toEqual([true, false]);
    vi.spyOn(http, 'serverTime').mockReturnValue(new Date(2023, 2, 10, 12));
    expect(needsDelete('2024-02-08')).toBe(false);
  });
});

it.each([
  ['who works through the night goes on with his day', ['10T20:45', '11T01:30', '11T04:20', '11T05:50'], '2024-03-10'],
  ['at six it is over', ['10T23:00', '11T02:30', '11T05:50', '11T06:00'], '2024-03-11'],
  ['who has slept begins a new one, also at half past three', ['10T20:00', '11T03:30', '11T05:00'], '2024-03-11'],
  ['a colleague takes over the night', ['10T20:45', '11T00:30', '11T01:10 Jo', '11T04:00 Jo'], '2024-03-10'],
  ['the early man begins a day of his own', ['10T20:45', '11T02:00', '11T03:15 Jo'], '2024-03-11'],
  ['so he does where he has to log out the night', ['10T20:45', '11T02:00', '11T05:15', '11T05:16 Jo'], '2024-03-11'],
])('%s, and so does his phone when it starts anew', (_case, times, day) => {
  for (const [time, name = 'Kim Brown'] of times.map((use) => use.split(' '))) {
    vi.setSystemTime(new Date(`2024-03-${time}`));
    storage.set('loginUsername', name);
    current.loginDate = loginDay();
    recordActivity();
  }
  expect(dates.workDay()).toBe(day);
});
