/*
 * Checks how `countMoved` matches scanned numbers with returned objects, both for moving to a
 * location and for clearing it.
 */
import { expect, test } from 'vitest';
import type { ReferenceData } from '#database/rows';
import { countMoved, locationTarget } from './targets';

test('an object counts as moved only if the server returns it with the new location', () => {
  const receivedObjects = [
    { cnumber: '1A', cshort: 'WM', clocation: 'DOCK' },
    { cnumber: '1B', cshort: 'WM', clocation: 'DOCK' },
    { cnumber: '2A', clocation: 'ART-1' },
    { cnumber: '3A', clocation: '' },
  ];
  // Case is ignored, and "wm" is the reference of both 1A and 1B, so it counts 2.
  const numbers = ['1a', 'wm', '2A', '3A', '4A'];
  expect(countMoved(numbers, receivedObjects, locationTarget({ code: 'DOCK', rows: [{} as ReferenceData] }))).toEqual([
    1, 2, 0, 0, 0,
  ]);
  // Without rows the target clears the location, so only 3A with its blank location counts.
  expect(countMoved(numbers, receivedObjects, locationTarget({ code: 'NULL', rows: [] }))).toEqual([0, 0, 0, 1, 0]);
});
