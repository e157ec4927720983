import { expect, test } from 'vitest';
import { isSameShift } from './sameShift';

/** "08:00-16:30", "08:00-" without a finish yet; hours alone stand behind a blank. */
function shift(rctype: string, text: string) {
  const [times = '', rcact = ''] = text.split(' ');
  const [rcstart = '', rcfinish = ''] = times.split('-');
  return { rctype, rcstart, rcfinish, rcact };
}

test.each([
  // What the office has planned, and what was entered
  ['08:00-', '08:00-', 'man, truck'],
  ['08:00-', '08:00-16:30', 'man, truck'],
  ['8:00-', '08:00-16:30', 'man, truck'],
  ['08:00-', '13:00-', ''],
  ['08:00-', '13:00-17:00', ''],
  ['08:00-', '07:30-16:30', 'man, truck'],
  ['07:30-', '08:00-16:30', ''],
  // Two trips, and one that two have entered
  ['08:00-12:00', '13:00-', ''],
  ['08:00-12:00', '12:00-', ''],
  ['08:00-12:00', '13:00-17:00', ''],
  ['08:00-12:00', '11:30-17:00', ''],
  ['08:00-12:00', '08:00-17:00', 'man, truck'],
  ['08:00-16:30', '08:10-16:30', 'man, truck'],
  ['07:50-', '08:00-16:30', 'man, truck'],
  ['08:00-08:15', '08:20-17:00', ''],
  ['08:00-12:00', '11:45-17:00', ''],
  // Past midnight
  ['22:00-03:00', '01:00-', 'man, truck'],
  ['22:00-03:00', '04:00-', ''],
  // Without a start
  ['', '', 'man'],
  ['', '08:00-', 'man'],
  ['- 0', '13:00-17:00', 'man'],
  ['- 4', '13:00-17:00', ''],
  ['- 4', '- 4', ''],
  ['-12:00', '08:00-12:00', ''],
])('"%s" and "%s" are one line of a: %s', (one, other, expected) => {
  const kinds = Object.entries({ man: 'Labour', truck: 'Vehicle' });
  const found = (a: string, b: string) =>
    kinds.flatMap(([name, type]) => (isSameShift(shift(type, a), shift(type, b)) ? name : []));
  expect([found(one, other).join(', '), found(other, one).join(', ')]).toEqual([expected, expected]);
});
