import { expect, test } from 'vitest';
import { enteredNumberOf, type KeypadKey, pressKey } from './keys';

test.each([
  ['12', '3 4', '34'],
  ['12', 'clear 5', '5'],
  ['0', '7 .', '7'],
  ['0', '1 . 5 . 2', '1.52'],
  ['0', '1 . 2 0 0 . 5 0', '1200.50'],
  ['0', '0 . 2 0 0 . 5', '0.2005'],
  ['2.5', '. 5', '.5'],
  ['-3', 'sign', '3'],
  ['4', 'sign 2', '-42'],
  ['4', 'clear sign', ''],
  ['5', 'up 1', '61'],
  ['2.5', 'down', '2.4'],
  ['0.1', 'down', '0.0'],
  ['1.234', 'up', '1.24'],
  ['0', '3 . up', '4'],
  ['', 'down', '-1'],
])('if the keypad shows "%s", the keys "%s" result in "%s"', (text, keys, result) => {
  const entry = (keys.split(' ') as KeypadKey[]).reduce(pressKey, { text, isUntouched: true });
  expect(enteredNumberOf(entry)).toBe(result);
});
