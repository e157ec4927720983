import { expect, test } from 'vitest';
import type { Rating } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { reviewTiles } from './tiles';

const types = [blankRow<CodeRow>({ ccode: 'Check' })];
const rows = (...all: Partial<Rating>[]) => all.map((more) => blankRow<Rating>({ ratype: 'Check', ...more }));

test('a review about items has their tiles only, by rising number', () => {
  expect(reviewTiles(rows({ riid: '10' }, { riid: '0' }, { riid: '9' }), types).map(({ riid }) => riid)).toEqual([
    '9',
    '10',
  ]);
});

test('each visit of a job has its own tile', () => {
  const tiles = reviewTiles(rows({ ddid: '7' }, { ddid: '0' }, { ddid: '7' }, { ddid: '8' }), types);
  expect(tiles.map(({ ddid }) => ddid)).toEqual(['7', '', '8']);
});

test("a day's copies are listed up to the first that is missing", () => {
  const keys = ['2024-05-01', '2024-05-01-1', '2024-05-01-3'];
  const tiles = reviewTiles(rows(...keys.map((rpidnumber) => ({ rpidnumber }))), types, '2024-05-01');
  expect(tiles.map(({ key }) => key)).toEqual(keys.slice(0, 2));
});

test.each([
  ['', '', false],
  ['Signature', '', true],
  ['Editor', '', true],
  ['Editor', 'Y', false],
])('an unanswered %j, ticked %j, marks its tile: %s', (cex, raticked, isIncomplete) => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Rating', ccode: 'Q', cex })]);
  expect(reviewTiles(rows({ racode: 'Q', raticked }), types)[0]?.isIncomplete).toBe(isIncomplete);
});
