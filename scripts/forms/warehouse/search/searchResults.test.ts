import { expect, test } from 'vitest';
import type { ReferenceData } from '#database/rows';
import { fillSettings } from '../records/settings.fixture';
import { barcodeOrMinimumLength, splitResults } from './searchResults';

test.each([
  ['', 'art', 'art'],
  ['No', 'art', 'art'],
  ['Yes', 'a', 'Partial:A'],
  ['4', 'art', 4],
  ['4', 'art-', 'Partial:ART-'],
])(
  'with the setting "%s", the text "%s" searches for %s (a number is the minimum length)',
  (BlankLocationSearch, text, barcode) => {
    fillSettings({ BlankLocationSearch });
    expect(barcodeOrMinimumLength(text)).toBe(barcode);
  },
);

test.each([
  ['No', 'dock', ['DOCK'], ['1A']],
  ['No', '1a', ['1A'], ['DOCK', '1A']],
  ['No', 'wm', [], ['DOCK', '1A']],
  ['YES', 'wm', ['1A'], ['DOCK', '1A']],
])(
  'with search by client reference "%s", the text "%s" finds %j, and lists %j below',
  (SearchObjectsByClientRef, text, found, listed) => {
    fillSettings({ SearchObjectsByClientRef });
    const rows = [
      { ctype: 'Location', cnumber: 'DOCK' },
      { ctype: 'Object', cnumber: '1A', cshort: 'WM' },
    ] as ReferenceData[];
    expect(splitResults(rows, text).map((results) => results.map(({ cnumber }) => cnumber))).toEqual([found, listed]);
  },
);
