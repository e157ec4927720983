import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { fillCodes } from '../codes.fixture';
import { setCurrentDefaults } from '../current';
import { blankRow, type CodeRow } from '../rows';
import { isLoggedIn, needsDelete, needsSync } from './login';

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

it('a login ends at midnight', () => {
  storage.set('loginDate', '10/03/2024');
  setCurrentDefaults();
  expect(isLoggedIn()).toBe(true);
  vi.setSystemTime(new Date(2024, 2, 11, 0, 1));
  expect(isLoggedIn()).toBe(false);
});
