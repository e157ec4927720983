/*
 * Checks that shortening counts what the reader sees: tags count as nothing, and an escaped
 * character or an emoji as one.
 */
import { expect, test } from 'vitest';
import { shorten, shortenMarkup } from './shorten';

const createText = (length: number) => 'x'.repeat(length);

test.each([
  ['a text that isn’t too long stays as it is', createText(70), createText(70)],
  ['a text with one character more is shortened', createText(71), `${createText(69)}...`],
  ['tags don’t count', `<b style="color:red">${createText(70)}</b>`, `<b style="color:red">${createText(70)}</b>`],
  ['tags aren’t cut', `${createText(69)}<font color="red">xx</font>`, `${createText(69)}<font color="red">...`],
  ['an escaped character counts as one', `${createText(68)}&amp;xx`, `${createText(68)}&amp;...`],
  ['a single "<" isn’t a tag', `1 < 2 ${createText(70)}`, `1 < 2 ${createText(63)}...`],
  ['the dots aren’t on a line of their own', `${createText(69)}<br>xx`, `${createText(69)}...`],
])('when HTML is shortened, %s', (_case, markup, shortenedMarkup) => {
  // Up to 70 characters stay whole, while 71 are cut to 69 and the dots. In the row with "1 < 2 ",
  // those six characters leave room for 63 more.
  expect(shortenMarkup(markup, 70, 69)).toBe(shortenedMarkup);
});

// An emoji like this takes two UTF-16 units, so cutting by `length` would keep only one of them
// here.
test('when a text is shortened, no emoji is cut in two', () => {
  expect([shorten('🚚🚚', 2), shorten('🚚🚚🚚🚚', 2)]).toEqual(['🚚🚚', '🚚🚚...']);
});
