/*
 * Checks which codes a lookup lists and in what order, against a small set of codes that is stored
 * anew before each test. The first test covers reading and sorting, the second passes the rows on
 * to the search, and the third checks the list of packers. Rows are compared as one string of
 * codes, so a wrong order fails just like a missing row.
 */
import { beforeEach, expect, test } from 'vitest';
import { bb } from '#session/bb';
import { getBufferList, setSetting } from '#session/codes';
import { fillCodes } from '#session/codes.fixture';
import type { ReferenceRow } from '#session/rows';
import { type AnyLookupOptions, columnText } from './entries';
import { createRowFinder } from './finder';
import { readLookupRows } from './lookupRows';
import { packerList } from './packerList';

const createCode = (ctype: string, ccode: string, cdesc = '', more = {}) =>
  ({ ctype, ccode, cdesc, csort: '', cnumber: '', cbranch: '', ...more }) as ReferenceRow;

const codesOf = (rows: readonly object[]) => rows.map((row) => columnText(row, 'ccode')).join(' ');

beforeEach(() => {
  bb.clear();
  fillCodes([
    createCode('Setting', 'OnlyShowJobLabourAsPackers'),
    createCode('SysParam', 'UpliftName', '', { cvalue: 'Collection' }),
    createCode('Action', 'U', 'Uplift'),
    createCode('Action', 'D', 'delivery'),
    createCode('Action', 'E', 'Export'),
    createCode('Packing', 'W', 'Wrap', { csort: '2' }),
    createCode('Packing', 'T', 'Tape', { csort: '10' }),
    createCode('Packing', 'B', 'Box', { csort: '2' }),
    createCode('Object', '1', '', { cnumber: '20001A' }),
    createCode('Object', '2', '', { cnumber: '20002P' }),
    createCode('Labour', 'L1', 'Packer', { cnumber: 'Kim Bell', cshort: 'KB' }),
  ]);
});

// With `useAlpha`, "Uplift" is sorted as "collection", so U comes before "delivery" and "export".
// Without translation it is sorted as "uplift" and comes last. In the Packing case, B and W share
// the number 2 and are ordered Box, Wrap; T follows because 10 is compared as a number, not as
// text.
test.each<[AnyLookupOptions, string]>([
  [{ kind: 'Action' }, 'U D E'],
  [{ kind: 'Action', useAlpha: true }, 'U D E'],
  [{ kind: 'Action', useAlpha: true, translate: false }, 'D E U'],
  [{ kind: 'Action,Packing' }, 'B U D E T W'],
  [{ kind: 'Packing', sort: 'csort' }, 'B W T'],
  [{ kind: 'Container' }, '2'],
])('a lookup with the options %j lists the codes %s', async (options, expectedCodes) => {
  expect(codesOf(await readLookupRows(options))).toBe(expectedCodes);
});

test("a search finds a code by the company's own word for it, and the stored code keeps the office's word", async () => {
  const options = { kind: 'Action' };
  expect(codesOf(createRowFinder(options, await readLookupRows(options)).find('COLLECT', 10))).toBe('U');
  expect(getBufferList('Action')[0]?.cdesc).toBe('Uplift');
});

test("the people who work on the job come first in the list of packers, and the stored codes of the staff don't change", () => {
  bb.set('salesRep', { ccode: 'SR' });
  bb.set(
    'vLabourToAdd',
    ['AA', 'BB'].map((cshort) => ({ cnumber: 'Name', cshort })),
  );
  // The crew is listed in reverse, so BB comes before AA. KB is the short name of the stored code
  // L1.
  expect(codesOf(packerList())).toBe('SR BB AA --- KB');
  expect(codesOf(getBufferList('Labour'))).toBe('L1');
  setSetting('OnlyShowJobLabourAsPackers', 'Yes');
  expect(codesOf(packerList())).toBe('SR BB AA');
});
