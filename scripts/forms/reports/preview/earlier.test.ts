import { expect, test } from 'vitest';
import { dates } from '#values/time/dates';
import { replacedOf, SIGNED } from './earlier';

const stored = [
  { tableID: 1, rpidnumber: 'R1', fidateiso: '2020-01-01', fidetails: '' },
  { tableID: 2, rpidnumber: 'R2', fidateiso: dates.toIso(), fidetails: '' },
  { tableID: 3, rpidnumber: 'R3', fidateiso: '2020-01-01', fidetails: SIGNED },
  { tableID: 4, rpidnumber: 'R3', fidateiso: dates.toIso(), fidetails: SIGNED },
];

test.each([
  ['R1', false, undefined, 1],
  ['R1', true, undefined, undefined],
  ['R2', true, undefined, 2],
  ['', false, undefined, undefined],
  ['R3', true, 4, 4],
  ['R3', true, undefined, undefined],
  ['R3', false, undefined, undefined],
  ['R3', true, 3, undefined],
])('a report of "%s" (to be signed: %s, its own file: %s) replaces file %s', (rp, isForSigning, own, id) => {
  expect(replacedOf(stored, rp, isForSigning, own)).toBe(id);
});
