import { expect, test } from 'vitest';
import type { Code } from '#database/rows';
import { fillSettings } from '../records/settings.fixture';
import { barcodeOrMinimumLength, splitResults } from './searchResults';

test.each([
  ['', 'art', 'art'],
  ['No', 'art', 'art'],
  ['Yes', 'a', 'Partial:A'],
  ['4', 'art', 4],
  ['4', 'art-', 'Partial:ART-'],
])('with part searches set to "%s", "%s" gives %s', (BlankLocationSearch, text, barcode) => {
  fillSettings({ BlankLocationSearch });
  expect(barcodeOrMinimumLength(text)).toBe(barcode);
});

test.each([
  ['No', 'dock', ['DOCK'], ['1A']],
  ['No', '1a', ['1A'], ['DOCK', '1A']],
  ['No', 'wm', [], ['DOCK', '1A']],
  ['YES', 'wm', ['1A'], ['DOCK', '1A']],
])('by client reference "%s", "%s" shows %j above %j', (SearchObjectsByClientRef, text, named, listed) => {
  fillSettings({ SearchObjectsByClientRef });
  const rows = [
    { ctype: 'Location', cnumber: 'DOCK' },
    { ctype: 'Object', cnumber: '1A', cshort: 'WM' },
  ] as Code[];
  expect(splitResults(rows, text).map((part) => part.map(({ cnumber }) => cnumber))).toEqual([named, listed]);
});
