import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { fillCodes } from '../codes.fixture';
import { current } from '../current';
import { dates } from '../formats/dates';
import { blankRow, type ReferenceRow } from '../rows';
import { currentWorkingDay, extendLoginIfValid, needsDelete, needsSync } from './login';

const setLimit = (ccode: string, cvalue: string) =>
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue })]);

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 10, 12) }));
afterEach(() => void vi.useRealTimers().restoreAllMocks());

describe('a job', () => {
  it.each([
    ['3', '240306115959000', true],
    ['3', '240306120001000', false],
    ['0', '240106120001000', false],
    ['never', '240106120001000', false],
    ['3', '', false],
  ])('with a limit of %s days and the sync token "%s" needs an update: %s', (days, token, isNeeded) => {
    setLimit('CheckSyncDate', days);
    expect(needsSync(token)).toBe(isNeeded);
  });

  it('is only removed from the device when it is older than the limit, by the date of the server', () => {
    setLimit('RemoveJobsFromDeviceAfterXDays', '30');
    expect([needsDelete('2024-02-08'), needsDelete('2024-02-09')]).toEqual([true, false]);
    vi.spyOn(http, 'serverTime').mockReturnValue(new Date(2023, 2, 10, 12));
    expect(needsDelete('2024-02-08')).toBe(false);
  });
});

/** The times have the day of March 2024. The phone is used by Kim Brown, unless another name follows the time. */
it.each([
  ['yesterday for somebody who works all night', ['10T20:45', '11T01:30', '11T04:20', '11T05:50'], '2024-03-10'],
  ['today from six o’clock on', ['10T23:00', '11T02:30', '11T05:50', '11T06:00'], '2024-03-11'],
  ['today for somebody who has slept, even at half past three', ['10T20:00', '11T03:30', '11T05:00'], '2024-03-11'],
  ['yesterday for a colleague who takes over', ['10T20:45', '11T00:30', '11T01:10 Jo', '11T04:00 Jo'], '2024-03-10'],
  ['today for a colleague who begins early', ['10T20:45', '11T02:00', '11T03:15 Jo'], '2024-03-11'],
  [
    'today for an early colleague who first signs out the last user',
    ['10T20:45', '11T02:00', '11T05:15', '11T05:16 Jo'],
    '2024-03-11',
  ],
])('at night, the working day is %s, even after a restart of the app', (_case, uses, expectedDay) => {
  for (const [time, name = 'Kim Brown'] of uses.map((use) => use.split(' '))) {
    vi.setSystemTime(new Date(`2024-03-${time}`));
    storage.set('loginUsername', name);
    current.loginDate = currentWorkingDay();
    extendLoginIfValid();
  }
  expect(dates.workDay()).toBe(expectedDay);
});
