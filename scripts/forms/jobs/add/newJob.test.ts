import { expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { countryInAddress, createJobRows, nextTemporaryNumber, saveLastTemporaryNumber } from './newJob';

test.each([
  [[], '999999'],
  [['999999', '999997'], '999998'],
  [['999998', '999999'], '999997'],
])('beside %j a new job is %s', (used, number) => {
  expect(nextTemporaryNumber(used.map((rnum) => ({ rnum })))).toBe(number);
});

test('a number that a job has had on this device is never given again', () => {
  saveLastTemporaryNumber('999998');
  expect(nextTemporaryNumber([])).toBe('999997');
});

test.each([
  ['1 Quay St, Auckland, New Zealand', 'New Zealand'],
  ['Netherlands', 'Netherlands'],
  ['Peru', ''],
])('%j lies in %j', (address, country) => {
  expect(countryInAddress(address)).toBe(country);
});

test("a job is its maker's own, and without a survey date it has no diary entry", () => {
  const rows = createJobRows({ rnumber: ' 123 ', rlast: 'Smith', rtitle: 'Mr', rfirst: 'John', rsalesrep: 'KB' }, 'JS');
  expect(rows).toMatchObject({
    Removal: [{ rnumber: '123', rnum: '123', rname: 'Smith/Mr John', rtname: 'Smith/Mr John', rsalesrep: 'JS' }],
    Custcon: [{ rpidnumber: '123' }, { rpidnumber: '123' }],
    Diary: [],
  });
});

test.each([
  ['no such action', [], { dddesc: 'Survey', dddiary: 'A' }],
  [
    'its own',
    [{ ctype: 'Action', ckeyaction: 'Survey', cdesc: 'Home visit', cdiary: 'O,A' }],
    { dddesc: 'Home visit', dddiary: 'OA' },
  ],
])("a survey stands in its maker's day, also where the office has %s", (_, actions, kind) => {
  fillCodes(actions.map((action) => blankRow<CodeRow>(action)));
  const { Diary = [] } = createJobRows(
    { rnumber: '123', rsminspection: '12/05/26', rsminspectioniso: '2026-05-12' },
    'JS',
  );
  expect(Diary).toMatchObject([{ ddassigned: 'JS', dddateiso: '2026-05-12', ...kind }]);
});
