import { expect, test } from 'vitest';
import { isSameShift } from './sameShift';

/** `text` is "08:00-16:30", "08:00-" if there is no finish yet, or "- 4" if only the number of hours was entered. */
function createShift(rctype: string, text: string) {
  const [times = '', rcact = ''] = text.split(' ');
  const [rcstart = '', rcfinish = ''] = times.split('-');
  return { rctype, rcstart, rcfinish, rcact };
}

test.each([
  // The first shift was planned by the office, the second one was entered by the crew.
  ['08:00-', '08:00-', 'person, vehicle'],
  ['08:00-', '08:00-16:30', 'person, vehicle'],
  ['8:00-', '08:00-16:30', 'person, vehicle'],
  ['08:00-', '13:00-', ''],
  ['08:00-', '13:00-17:00', ''],
  ['08:00-', '07:30-16:30', 'person, vehicle'],
  ['07:30-', '08:00-16:30', ''],
  // Two trips, or one trip that two people have entered.
  ['08:00-12:00', '13:00-', ''],
  ['08:00-12:00', '12:00-', ''],
  ['08:00-12:00', '13:00-17:00', ''],
  ['08:00-12:00', '11:30-17:00', ''],
  ['08:00-12:00', '08:00-17:00', 'person, vehicle'],
  ['08:00-16:30', '08:10-16:30', 'person, vehicle'],
  ['07:50-', '08:00-16:30', 'person, vehicle'],
  ['08:00-08:15', '08:20-17:00', ''],
  ['08:00-12:00', '11:45-17:00', ''],
  // A shift that ends after midnight.
  ['22:00-03:00', '01:00-', 'person, vehicle'],
  ['22:00-03:00', '04:00-', ''],
  // Without a start.
  ['', '', 'person'],
  ['', '08:00-', 'person'],
  ['- 0', '13:00-17:00', 'person'],
  ['- 4', '13:00-17:00', ''],
  ['- 4', '- 4', ''],
  ['-12:00', '08:00-12:00', ''],
])('the hours "%s" and "%s" are the same shift for a: %s', (text, otherText, expected) => {
  const typesByName = Object.entries({ person: 'Labour', vehicle: 'Vehicle' });
  const findSame = (a: string, b: string) =>
    typesByName
      .filter(([, rctype]) => isSameShift(createShift(rctype, a), createShift(rctype, b)))
      .map(([name]) => name)
      .join(', ');
  expect([findSame(text, otherText), findSame(otherText, text)]).toEqual([expected, expected]);
});
