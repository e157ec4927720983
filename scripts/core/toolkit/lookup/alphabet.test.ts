import { expect, test } from 'vitest';
import { lettersOf, rowAt } from './alphabet';

test.each([
  ['a French', ['Armoire', 'Étagère', 'Fauteuil', 'Œuvre'], { E: 'Étagère', G: 'Œuvre', '#': 'Armoire' }, 26],
  ['a Hebrew', ['TV', 'ארון', 'כיסא', 'שולחן'], { כ: 'כיסא', T: 'TV' }, 4],
  ['an Arabic', ['أريكة', 'اطار', 'كرسي'], { ا: 'أريكة', ك: 'كرسي' }, 2],
] as const)('the letters beside %s list lead to its names', (_, names, places, count) => {
  expect(lettersOf(names)).toHaveLength(count);
  for (const [letter, name] of Object.entries(places)) expect(rowAt(letter, names, String)).toBe(name);
});
