import { expect, test } from 'vitest';
import { dictionary, lines } from './dictionary';

test('a text has one German, whichever subject lists it', () => {
  const german = new Map(dictionary.map(({ l1, l2 }) => [l1, l2]));
  expect(lines.filter(([english, own]) => german.get(english) !== own)).toEqual([]);
});

test('a translation has the places for all that is filled in', () => {
  const places = (text = '') => String(text.match(/%\d/g)?.toSorted() ?? '');
  expect(lines.filter(([english, ...others]) => others.some((text) => places(text) !== places(english)))).toEqual([]);
});
