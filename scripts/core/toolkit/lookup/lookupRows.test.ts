import { beforeEach, expect, test } from 'vitest';
import { bb } from '#session/bb';
import { getBufferList, setSetting } from '#session/codes';
import { fillCodes } from '#session/codes.fixture';
import type { CodeRow } from '#session/rows';
import { type AnyLookupEntries, columnText } from './entries';
import { createRowFinder } from './finder';
import { readLookupRows } from './lookupRows';
import { packerList } from './packerList';

const code = (ctype: string, ccode: string, cdesc = '', more = {}) =>
  ({ ctype, ccode, cdesc, csort: '', cnumber: '', cbranch: '', ...more }) as CodeRow;

const codesIn = (rows: readonly object[]) => rows.map((row) => columnText(row, 'ccode')).join(' ');

beforeEach(() => {
  bb.clear();
  fillCodes([
    code('Setting', 'OnlyShowJobLabourAsPackers'),
    code('SysParam', 'UpliftName', '', { cvalue: 'Collection' }),
    code('Action', 'U', 'Uplift'),
    code('Action', 'D', 'delivery'),
    code('Action', 'E', 'Export'),
    code('Packing', 'W', 'Wrap', { csort: '2' }),
    code('Packing', 'T', 'Tape', { csort: '10' }),
    code('Packing', 'B', 'Box', { csort: '2' }),
    code('Object', '1', '', { cnumber: '20001A' }),
    code('Object', '2', '', { cnumber: '20002P' }),
    code('Labour', 'L1', 'Packer', { cnumber: 'Kim Bell', cshort: 'KB' }),
  ]);
});

test.each<[AnyLookupEntries, string]>([
  [{ kind: 'Action' }, 'U D E'],
  [{ kind: 'Action', useAlpha: true }, 'U D E'],
  [{ kind: 'Action', useAlpha: true, translate: false }, 'D E U'],
  [{ kind: 'Action,Packing' }, 'B U D E T W'],
  [{ kind: 'Packing', sort: 'csort' }, 'B W T'],
  [{ kind: 'Container' }, '2'],
])('%j lists %s', async (entries, listed) => {
  expect(codesIn(await readLookupRows(entries))).toBe(listed);
});

test("a code is found by the company's word for it, and stays as the office wrote it", async () => {
  const entries = { kind: 'Action' };
  expect(codesIn(createRowFinder(entries, await readLookupRows(entries)).find('COLLECT', 10))).toBe('U');
  expect(getBufferList('Action')[0]?.cdesc).toBe('Uplift');
});

test("packers begin with the job's own people, and the staff's codes are left alone", () => {
  bb.set('salesRep', { ccode: 'SR' });
  bb.set(
    'vLabourToAdd',
    ['AA', 'BB'].map((cshort) => ({ cnumber: 'Name', cshort })),
  );
  expect(codesIn(packerList())).toBe('SR BB AA --- KB');
  expect(codesIn(getBufferList('Labour'))).toBe('L1');
  setSetting('OnlyShowJobLabourAsPackers', 'Yes');
  expect(codesIn(packerList())).toBe('SR BB AA');
});
