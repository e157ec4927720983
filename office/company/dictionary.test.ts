import { expect, test } from 'vitest';
import { catalogue } from './codes/catalogue';
import { questionnaires } from './codes/questionnaires';
import { dictionary, lines } from './dictionary';

test('a text has one German, whichever subject lists it', () => {
  const german = new Map(dictionary.map(({ l1, l2 }) => [l1, l2]));
  expect(lines.filter(([english, own]) => german.get(english) !== own)).toEqual([]);
});

test('a translation has the places for all that is filled in', () => {
  const places = (text = '') => String(text.match(/%\d/g)?.toSorted() ?? '');
  expect(lines.filter(([english, ...others]) => others.some((text) => places(text) !== places(english)))).toEqual([]);
});

test('the catalogue and the questions have their German', () => {
  const known = new Set(lines.map(([english]) => english));
  expect([...catalogue, ...questionnaires].map(({ cdesc }) => cdesc).filter((text) => !known.has(text))).toEqual([]);
});
