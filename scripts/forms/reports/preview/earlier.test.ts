import { expect, test } from 'vitest';
import { dates } from '#values/time/dates';
import { replacedOf } from './earlier';

const stored = [
  { tableID: 1, rpidnumber: 'R1', fidateiso: '2020-01-01' },
  { tableID: 2, rpidnumber: 'R2', fidateiso: dates.toIso() },
];

test.each([
  ['R1', false, 1],
  ['R1', true, undefined],
  ['R2', true, 2],
  ['', false, undefined],
])('a report of "%s" (to be signed: %s) replaces file %s', (rp, isForSigning, id) => {
  expect(replacedOf(stored, rp, isForSigning)).toBe(id);
});
