import { expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { countryInAddress, createJobRows, nextTemporaryNumber, saveLastTemporaryNumber } from './newJob';

test.each([
  [[], '999999'],
  [['999999', '999997'], '999998'],
  [['999998', '999999'], '999997'],
])('if new jobs have the numbers %j, the next one gets %s', (usedNumbers, number) => {
  expect(nextTemporaryNumber(usedNumbers.map((rnum) => ({ rnum })))).toBe(number);
});

test('a temporary number is never used twice on a device, even if its job no longer exists', () => {
  saveLastTemporaryNumber('999998');
  expect(nextTemporaryNumber([])).toBe('999997');
});

test.each([
  ['1 Quay St, Auckland, New Zealand', 'New Zealand'],
  ['Netherlands', 'Netherlands'],
  ['Peru', ''],
])('the country in the address %j is %j', (address, country) => {
  expect(countryInAddress(address)).toBe(country);
});

test('a new job belongs to the user who has added it, and without a survey date it has no diary entry', () => {
  const rows = createJobRows({ rnumber: ' 123 ', rlast: 'Smith', rtitle: 'Mr', rfirst: 'John', rsalesrep: 'KB' }, 'JS');
  expect(rows).toMatchObject({
    Removal: [{ rnumber: '123', rnum: '123', rname: 'Smith/Mr John', rtname: 'Smith/Mr John', rsalesrep: 'JS' }],
    Custcon: [{ rpidnumber: '123' }, { rpidnumber: '123' }],
    Diary: [],
  });
});

test.each([
  ['no such type of entry', [], { dddesc: 'Survey', dddiary: 'A' }],
  [
    'a type of its own',
    [{ ctype: 'Action', ckeyaction: 'Survey', cdesc: 'Home visit', cdiary: 'O,A' }],
    { dddesc: 'Home visit', dddiary: 'OA' },
  ],
])(
  'a survey is in the diary of the user who has added the job, if the office has %s for surveys',
  (_, actions, expected) => {
    fillCodes(actions.map((action) => blankRow<ReferenceRow>(action)));
    const { Diary = [] } = createJobRows(
      { rnumber: '123', rsminspection: '12/05/26', rsminspectioniso: '2026-05-12' },
      'JS',
    );
    expect(Diary).toMatchObject([{ ddassigned: 'JS', dddateiso: '2026-05-12', ...expected }]);
  },
);
