/*
 * Checks that dates and times follow the user's settings, which are read anew on each call, so a
 * test only has to fill in the reference data first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { blankRow, type ReferenceRow } from '../rows';
import { dates } from './dates';

/**
 * Unlike the function of this name in `codes`, this replaces all reference data with a single row.
 */
const setSetting = (ccode: string, cvalue: string) =>
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue })]);

beforeEach(() => fillCodes([]));

// The short form only takes the order from the format: in "YYYY-MM-DD", "D" is at index 8 and "M"
// at 5, so the month comes first.
test.each([
  ['', '05/03/2024', '05/03'],
  ['DD/MM/YYYY', '05/03/2024', '05/03'],
  ['MM/DD/YYYY', '03/05/2024', '03/05'],
  ['YYYY-MM-DD', '2024-03-05', '03/05'],
  ['D MMM YYYY', '5 Mar 2024', '05/03'],
])('with the date format "%s", 5 March is shown as %s, and in short as %s', (userFormat, displayed, short) => {
  setSetting('DateDisplayFormat', userFormat);
  expect(dates.display('2024-03-05')).toBe(displayed);
  expect(dates.toShort('2024-03-05')).toBe(short);
  expect(dates.toShort('05/03/24', 'DD/MM/YY')).toBe(short);
  expect(dates.stringWeek('2024-03-05', new Date(2024, 2, 5))).toBe(`${short}-${short}`);
});

// `display` itself returns an empty text for the first three; the last two get as far as
// `plainDates.format`.
test('a text that isn’t a date is shown as an empty text', () => {
  expect([undefined, null, '', 'tomorrow', '2024-02-31'].map((date) => dates.display(date))).toEqual(Array(5).fill(''));
});

test.each([
  ['YES', '15:04'],
  ['yes', '15:04'],
  ['Y', '03:04 PM'],
  ['', '03:04 PM'],
])('if the setting Use24HourTime is "%s", the time is shown as %s', (setting, expected) => {
  setSetting('Use24HourTime', setting);
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 15, 4) });
  expect(dates.displayUserTime()).toBe(expected);
  vi.useRealTimers();
});
