import { expect, test } from 'vitest';
import { findRowByLetter } from './alphabet';

test('a letter jumps to the first name that begins with it, with any accent, or else to the next name', () => {
  const names = ['Armoire', 'Étagère', 'Fauteuil', 'Œuvre'];
  expect(['#', 'E', 'G', 'Z'].map((letter) => findRowByLetter(letter, names, String))).toEqual([
    'Armoire',
    'Étagère',
    'Œuvre',
    'Œuvre',
  ]);
});
