/*
 * Checks how typed numbers and durations are read, and how stored hours are shown. The parsers
 * return texts, or undefined for what they reject, so digits such as those of "007" are kept.
 */
import { expect, test } from 'vitest';
import { parseNumber } from '#values/numbers';
import { parseHours } from '#values/time/hours';
import { formatHours } from './numbers';

// The user's mark decides only where a text is ambiguous: "1,234" may be a thousand or a fraction,
// whereas "1234,5" gives 1234.5 with either mark.
test.each([
  ['1234.5', '1234.5', '1234.5'],
  ['1234,5', '1234.5', '1234.5'],
  ['1,234.50', '1234.50', '1234.50'],
  ['1.200,50', '1200.50', '1200.50'],
  ['1,234', '1234', '1.234'],
  ['1.234', '1.234', '1234'],
  ['0,125', '0.125', '0.125'],
  ['1.234.567', '1234567', '1234567'],
  ['1,234,567.8', '1234567.8', '1234567.8'],
  [' -10.05 ', '-10.05', '-10.05'],
  ['.5', '0.5', '0.5'],
  ['5.', '5', '5'],
  ['007', '007', '007'],
  ['', undefined, undefined],
  ['-', undefined, undefined],
  ['.', undefined, undefined],
  ['abc', undefined, undefined],
  ['12kg', undefined, undefined],
  ['12..5', undefined, undefined],
  ['1.234.50', undefined, undefined],
  ['1.234,567,890', undefined, undefined],
  ['1e5', undefined, undefined],
  ['5-', undefined, undefined],
])('"%s" is read as %s with a decimal point, and as %s with a decimal comma', (text, withPoint, withComma) => {
  expect([parseNumber(text, '.'), parseNumber(text, ',')]).toEqual([withPoint, withComma]);
});

// The digits after the mark are minutes, not a fraction: "8.3" means 8 hours 30, and "8.75" is
// rejected because an hour has no 75th minute.
test.each([
  ['8.30', '8.30'],
  ['8,30', '8.30'],
  ['8:30', '8.30'],
  ['8.3', '8.30'],
  ['8', '8.00'],
  ['.45', '0.45'],
  ['0', '0.00'],
  ['8.75', undefined],
  ['8:3', undefined],
  ['8.305', undefined],
  ['-1', undefined],
  ['', undefined],
  ['.', undefined],
  ['two', undefined],
])('a duration that is typed as "%s" is read as %s', (text, expected) => {
  expect(parseHours(text)).toBe(expected);
});

// Hours are rounded to whole minutes before they are split, so 0.9999 × 60 = 59.994 becomes 60 and
// is shown as "1.00", not "0.60".
test('stored hours are shown with minutes, and a text in their place stays as it is', () => {
  const storedHours = ['', '0', '8.5', '0.3333', '0.9999', '8.1833', 'all day'];
  expect(storedHours.map(formatHours)).toEqual(['0', '0', '8.30', '0.20', '1.00', '8.11', 'all day']);
});
