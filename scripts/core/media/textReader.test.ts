/*
 * Runs `findAdjacentTextId` on small groups: text 2 stays put at the end of its group, and the
 * unknown text 9 falls back to the last group.
 */
import { expect, test } from 'vitest';
import { findAdjacentTextId } from './textReader';

test.each([
  ['1,2 3,4', 1, 1, 2],
  ['1,2 3,4', 2, 1, 2],
  ['1,2 3,4', 3, -1, 3],
  ['1,2 3,4', 9, 1, 4],
  ['1,2 3', 9, 1, 9],
  ['1,2 3', 9, -1, 3],
] as const)('in the groups "%s", the user gets from text %i with step %i to text %i', (groups, id, step, expected) => {
  const ids = groups.split(' ').map((group) => group.split(',').map(Number));
  expect(findAdjacentTextId(ids, id, step)).toBe(expected);
});
