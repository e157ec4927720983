import { expect, test } from 'vitest';
import { countryOf, giveNumber, newJob, temporaryNumber } from './newJob';

test.each([
  [[], '999999'],
  [['999999', '999997'], '999998'],
  [['999998', '999999'], '999997'],
])('beside %j a new job is %s', (used, number) => {
  expect(temporaryNumber(used.map((rnum) => ({ rnum })))).toBe(number);
});

test('a number that a job has had on this device is never given again', () => {
  giveNumber('999998');
  expect(temporaryNumber([])).toBe('999997');
});

test.each([
  ['1 Quay St, Auckland, New Zealand', 'New Zealand'],
  ['Netherlands', 'Netherlands'],
  ['Peru', ''],
])('%j lies in %j', (address, country) => {
  expect(countryOf(address)).toBe(country);
});

test("a job is its maker's own, and without a survey date it has no diary entry", () => {
  const rows = newJob({ rnumber: ' 123 ', rlast: 'Smith', rtitle: 'Mr', rfirst: 'John', rsalesrep: 'KB' }, 'JS');
  expect(rows).toMatchObject({
    Removal: [{ rnumber: '123', rnum: '123', rname: 'Smith/Mr John', rtname: 'Smith/Mr John', rsalesrep: 'JS' }],
    Custcon: [{ rpidnumber: '123' }, { rpidnumber: '123' }],
    Diary: [],
  });
});
