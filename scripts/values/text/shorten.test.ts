import { expect, test } from 'vitest';
import { shorten, shortenMarkup } from './shorten';

const letters = (count: number) => 'x'.repeat(count);

test.each([
  ['what fits stays whole', letters(70), letters(70)],
  ['one more is cut', letters(71), `${letters(69)}...`],
  ['tags are not read', `<b style="color:red">${letters(70)}</b>`, `<b style="color:red">${letters(70)}</b>`],
  ['no tag is cut in two', `${letters(69)}<font color="red">xx</font>`, `${letters(69)}<font color="red">...`],
  ['an ampersand is one character', `${letters(68)}&amp;xx`, `${letters(68)}&amp;...`],
  ['a lonely bracket is text', `1 < 2 ${letters(70)}`, `1 < 2 ${letters(63)}...`],
  ['dots stay on the last line', `${letters(69)}<br>xx`, `${letters(69)}...`],
])('shortens markup by what is read: %s', (_case, markup, shown) => {
  expect(shortenMarkup(markup, 70, 69)).toBe(shown);
});

test('shortens a text without breaking a character', () => {
  expect([shorten('🚚🚚', 2), shorten('🚚🚚🚚', 2)]).toEqual(['🚚🚚', '🚚🚚...']);
});
