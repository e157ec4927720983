import { expect, test } from 'vitest';
import type { StoredAnswer } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { reviewTiles } from './tiles';

const types = [blankRow<ReferenceRow>({ ccode: 'Check' })];
const createRows = (...values: Partial<StoredAnswer>[]) =>
  values.map((columns) => blankRow<StoredAnswer>({ ratype: 'Check', ...columns }));

test('a review about items has one tile for each item, sorted by number, and none for the job', () => {
  expect(reviewTiles(createRows({ riid: '10' }, { riid: '0' }, { riid: '9' }), types).map(({ riid }) => riid)).toEqual([
    '9',
    '10',
  ]);
});

test('each diary entry of a job has its own tile', () => {
  const tiles = reviewTiles(createRows({ ddid: '7' }, { ddid: '0' }, { ddid: '7' }, { ddid: '8' }), types);
  expect(tiles.map(({ ddid }) => ddid)).toEqual(['7', '', '8']);
});

test("the repetitions of today's review are listed up to the first number that is missing", () => {
  const keys = ['2024-05-01', '2024-05-01-1', '2024-05-01-3'];
  const tiles = reviewTiles(createRows(...keys.map((rpidnumber) => ({ rpidnumber }))), types, '2024-05-01');
  expect(tiles.map(({ key }) => key)).toEqual(keys.slice(0, 2));
});

test.each([
  ['', '', false],
  ['Signature', '', true],
  ['Editor', '', true],
  ['Editor', 'Y', false],
])(
  'an unanswered question of type %j with the tick %j makes its tile incomplete: %s',
  (cex, raticked, isIncomplete) => {
    fillCodes([blankRow<ReferenceRow>({ ctype: 'Rating', ccode: 'Q', cex })]);
    expect(reviewTiles(createRows({ racode: 'Q', raticked }), types)[0]?.isIncomplete).toBe(isIncomplete);
  },
);
