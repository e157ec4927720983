/*
 * Checks how `plainDates` reads, formats and calculates dates. The results depend on the present
 * time and the time zone, so the tests fix the clock and, where it matters, set `TZ`. Both are
 * restored after each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { plainDates } from './dates';

beforeEach(() => {
  // Months count from 0, so this is 6 March 2024, a Wednesday, at 09:05:07.045 local time.
  vi.useFakeTimers({ now: new Date(2024, 2, 6, 9, 5, 7, 45) });
});

afterEach(() => {
  vi.useRealTimers();
  // Without this, a zone set by one test would shift the local times of the tests after it.
  vi.unstubAllEnvs();
});

// A missing argument, `null` and an empty text all mean the present moment.
test.each([
  ['toIso', '2024-03-06'],
  ['toDefault', '06/03/24'],
  ['toLong', '06/03/2024'],
  ['toShortTime', '09:05'],
  ['toLongTime', '09:05:07'],
  ['defToIso', '2024-03-06'],
] as const)('without a date, %s returns the present date or time: %s', (name, expected) => {
  expect([plainDates[name](), plainDates[name](null), plainDates[name]('')]).toEqual([expected, expected, expected]);
});

describe('a date is read from a text', () => {
  // Without a pattern, only the ISO forms are expected to be read. Two-digit years up to 68 belong
  // to this century and 69 to the last one. A time alone gets the day of the fixed clock. Days
  // that don't exist, such as 31 April, give an empty text instead of moving into the next month.
  test.each([
    ['2024-03-05', undefined, '2024-03-05 00:00:00'],
    ['2024-03-05T23:59:58.5', undefined, '2024-03-05 23:59:58'],
    ['2024-03-05 08:30', undefined, '2024-03-05 08:30:00'],
    ['5/3/24', 'DD/MM/YY', '2024-03-05 00:00:00'],
    ['05.03.24', 'DD/MM/YY', '2024-03-05 00:00:00'],
    ['05/03/2024', 'DD/MM/YY', '2024-03-05 00:00:00'],
    ['05/03/24', 'DD/MM/YYYY', '2024-03-05 00:00:00'],
    ['03/05/24', 'MM/DD/YY', '2024-03-05 00:00:00'],
    ['01/01/68', 'DD/MM/YY', '2068-01-01 00:00:00'],
    ['01/01/69', 'DD/MM/YY', '1969-01-01 00:00:00'],
    ['240305101530045', 'YYMMDDHHmmssSSS', '2024-03-05 10:15:30'],
    ['7:05', 'HH:mm', '2024-03-06 07:05:00'],
    ['29/02/24', 'DD/MM/YY', '2024-02-29 00:00:00'],
    ['29/02/23', 'DD/MM/YY', ''],
    ['31/04/24', 'DD/MM/YY', ''],
    ['05/13/24', 'DD/MM/YY', ''],
    ['05/03', 'DD/MM/YY', ''],
    ['25:00', 'HH:mm', ''],
    ['2024-02-31', undefined, ''],
    ['2024-13-01', undefined, ''],
    ['05/03/24', undefined, ''],
    ['Room 12', undefined, ''],
  ])('%s with the pattern %s: %s', (text, pattern, expected) => {
    expect(plainDates.format(text, 'YYYY-MM-DD HH:mm:ss', pattern)).toBe(expected);
  });

  test('unless it is a `Date` already, for which the pattern is ignored', () => {
    expect(plainDates.toIso(new Date(2024, 2, 5, 23, 59), 'DD/MM/YY')).toBe('2024-03-05');
  });

  // The zones lie on either side of UTC. If "2024-03-05" were read as midnight in UTC, Los Angeles
  // would show 4 March.
  test.each(['Pacific/Auckland', 'America/Los_Angeles'])('and stays the same day in the time zone %s', (zone) => {
    vi.stubEnv('TZ', zone);
    expect(plainDates.toDefault('2024-03-05')).toBe('05/03/24');
    expect(plainDates.defToIso('01/01/70')).toBe('1970-01-01');
    expect(plainDates.toIso(plainDates.defToObject('05/03/24'))).toBe('2024-03-05');
  });

  // Auckland is 13 hours ahead of UTC on this day. 12:30 UTC is therefore 01:30 on 6 March, and
  // 12:30+02:00, which is 10:30 UTC, is 23:30 on 5 March.
  test('and is converted to local time if it has a time zone', () => {
    vi.stubEnv('TZ', 'Pacific/Auckland');
    expect(plainDates.toIso('2024-03-05T12:30:00Z')).toBe('2024-03-06');
    expect(plainDates.toShortTime('2024-03-05T12:30:00+02:00')).toBe('23:30');
  });
});

test.each(['Pacific/Auckland', 'America/Los_Angeles'])('a sync token is in UTC, also in the time zone %s', (zone) => {
  vi.stubEnv('TZ', zone);
  vi.setSystemTime(new Date('2024-03-05T10:15:30.045Z'));
  // The token is made of year, month, day, hour, minute, second and milliseconds, two digits each
  // but three for the last: 24 03 05 10 15 30 045.
  expect(plainDates.toToken()).toBe('240305101530045');
});

describe('a week begins on Sunday and ends on Saturday', () => {
  // The Sunday row checks that the first day belongs to its own week, and the last row that a week
  // may cross the end of a year.
  test.each([
    ['a Wednesday', '2024-03-06', 'current', '2024-03-03', '2024-03-09'],
    ['a Wednesday', '2024-03-06', 'next', '2024-03-10', '2024-03-16'],
    ['a Wednesday', '2024-03-06', 'last', '2024-02-25', '2024-03-02'],
    ['a Sunday', '2024-03-03', 'current', '2024-03-03', '2024-03-09'],
    ['a Saturday', '2024-12-28', 'next', '2024-12-29', '2025-01-04'],
  ])('seen from %s, %s: the %s week', (_day, today, week, firstDay, lastDay) => {
    // A time without a zone is read as local time. So late in the evening, a calculation in UTC
    // could end on another day.
    vi.setSystemTime(new Date(`${today}T23:30`));
    expect([
      plainDates.toIso(plainDates.firstDayOfWeek(week)),
      plainDates.toIso(plainDates.lastDayOfWeek(week)),
    ]).toEqual([firstDay, lastDay]);
  });

  // Clocks in London go forward on 31 March 2024, so that Sunday has 23 hours. Adding seven times
  // 24 hours to Saturday at 23:30 would give 00:30 on 7 April, a day too late.
  test('even if summer time begins in between', () => {
    // The zone has to be set before the next line, which reads its text as local time.
    vi.stubEnv('TZ', 'Europe/London');
    vi.setSystemTime(new Date('2024-03-30T23:30'));
    expect(plainDates.toIso(plainDates.firstDayOfWeek('next'))).toBe('2024-03-31');
    expect(plainDates.toIso(plainDates.lastDayOfWeek('next'))).toBe('2024-04-06');
  });
});
