import { expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { fitSize, getResolution } from './pictures';

test.each([
  ['A,B,C,D', 'A', 600],
  ['A,B,C,D', 'C', 1600],
  ['A,B,C,D', 'D', 1024],
  ['A,B, C', 'C', 1024],
  ['', '', 1024],
])(
  'with the qualities "%s" and the choice "%s", the longest side of a photo is %i pixels',
  (cprogram, cvalue, longestSide) => {
    fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'CameraImageQuality', cvalue, cprogram })]);
    expect(getResolution()).toBe(longestSide);
  },
);

test.each([
  [4000, 3000, 1024, 768],
  [3000, 4000, 768, 1024],
  [800, 600, 800, 600],
  [9000, 2, 1024, 1],
])('a photo of %i by %i pixels is shrunk to %i by %i', (width, height, ...expected) => {
  expect(Object.values(fitSize({ width, height }, 1024))).toEqual(expected);
});
