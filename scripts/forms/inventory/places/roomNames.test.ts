import { expect, test } from 'vitest';
import { addSoftHyphens, nextRoomName } from './roomNames';

test.each([
  ['Bedroom', 'Bedroom 1'],
  ['Bedroom 9', 'Bedroom 10'],
  ['Bedroom2', 'Bedroom3'],
  ['Bedroom_1', 'Bedroom_2'],
  ['Room 007', 'Room 8'],
  ['Hall ', 'Hall 1'],
  ['All', 'All'],
  ['Blank', 'Blank'],
])('the next room after "%s" is "%s"', (name, nextName) => expect(nextRoomName(name)).toBe(nextName));

test('long names can be divided after the first half of a known word, and stay plain text', () => {
  expect(addSoftHyphens('Basement Bathroom <b>bath')).toBe('Base\u00adment Bath\u00adroom <b>bath');
  expect(addSoftHyphens('Bedroom at&shy;tic')).toBe('Bedroom at\u00adtic');
});
