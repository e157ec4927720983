import { expect, test } from 'vitest';
import { findRowByLetter } from './alphabet';

test('a letter leads to its first name, whatever its accents, or else to the next one', () => {
  const names = ['Armoire', 'Étagère', 'Fauteuil', 'Œuvre'];
  expect(['#', 'E', 'G', 'Z'].map((letter) => findRowByLetter(letter, names, String))).toEqual([
    'Armoire',
    'Étagère',
    'Œuvre',
    'Œuvre',
  ]);
});
