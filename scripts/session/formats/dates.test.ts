import { beforeEach, expect, test, vi } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { blankRow, type CodeRow } from '../rows';
import { dates } from './dates';

const office = (ccode: string, cvalue: string) => fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue })]);

beforeEach(() => fillCodes([]));

test.each([
  ['', '05/03/2024', '05/03'],
  ['DD/MM/YYYY', '05/03/2024', '05/03'],
  ['MM/DD/YYYY', '03/05/2024', '03/05'],
  ['YYYY-MM-DD', '2024-03-05', '03/05'],
  ['D MMM YYYY', '5 Mar 2024', '05/03'],
])('under "%s" a date shows as %s, in short as %s', (pattern, display, short) => {
  office('DateDisplayFormat', pattern);
  expect(dates.display('2024-03-05')).toBe(display);
  expect(dates.toShort('2024-03-05')).toBe(short);
  expect(dates.toShort('05/03/24', 'DD/MM/YY')).toBe(short);
  expect(dates.stringWeek('2024-03-05', new Date(2024, 2, 5))).toBe(`${short}-${short}`);
});

test('what is no date shows as nothing', () => {
  expect([undefined, null, '', 'tomorrow', '2024-02-31'].map((date) => dates.display(date))).toEqual(Array(5).fill(''));
});

test.each([
  ['YES', '15:04'],
  ['yes', '15:04'],
  ['Y', '03:04 PM'],
  ['', '03:04 PM'],
])('with Use24HourTime "%s" the time is %s', (setting, expected) => {
  office('Use24HourTime', setting);
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 15, 4) });
  expect(dates.displayUserTime()).toBe(expected);
  vi.useRealTimers();
});
