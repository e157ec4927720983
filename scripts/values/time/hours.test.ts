import { expect, test } from 'vitest';
import { hours } from './hours';

test.each([
  ['minutesToDec', 90, 1.5],
  ['minutesToDec', '', 0],
  ['decToMinutes', 1.5, '90'],
  ['decToMinutes', '0.0083', '0'],
  ['decToMinutes', '0.0084', '1'],
  ['decToHours', 0, '0.00'],
  ['decToHours', 1.5, '1.30'],
  ['decToHours', '1.25', '1.15'],
  ['decToHours', 0.999, '0.60'],
  ['decToHours', 10.1, '10.06'],
  ['minutesToHours', 90, '1.30'],
  ['minutesToHours', '61', '1.01'],
  ['hoursToDec', '1.30', 1.5],
  ['hoursToDec', '', 0],
  ['hoursToMinutes', '1.30', '90'],
  ['hoursToMinutes', '', '0'],
  ['formatDec', '2.00', '2.00'],
  ['formatDec', 1.6, '2.00'],
  ['formatDec', 1.75, '2.15'],
  ['formatDec', 0.99, '1.39'],
  ['displayDec', 3, '3'],
  ['displayDec', '12.0', '12'],
  ['displayDec', 2.25, '2.3'],
  ['displayDec', 2.96, '3.0'],
  ['displayDec', 'many', 'NaN'],
] as const)('%s(%j) returns %j', (name, value, expected) => {
  expect(hours[name](value)).toBe(expected);
});

test('formatDec corrects the result of a subtraction in which an hour counted as 100 minutes', () => {
  expect(hours.formatDec(1.85, 'down')).toBe('1.45');
});

test('each minute of a week stays the same when it is converted to hours with minutes and back', () => {
  const minutes = Array.from({ length: 7 * 24 * 60 }, (_, minute) => String(minute));
  expect(minutes.filter((minute) => hours.hoursToMinutes(hours.minutesToHours(minute)) !== minute)).toEqual([]);
  expect(
    minutes.filter((minute) => hours.formatDec(hours.minutesToHours(minute)) !== hours.minutesToHours(minute)),
  ).toEqual([]);
});
