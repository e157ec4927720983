import { expect, test } from 'vitest';
import { replacedOf, SIGNED } from './earlier';

const [TODAY, BEFORE] = ['2026-03-02', '2026-03-01'];
const stored = [
  { tableID: 1, rpidnumber: 'R1', fidateiso: BEFORE, fidetails: '' },
  { tableID: 2, rpidnumber: 'R2', fidateiso: TODAY, fidetails: '' },
  { tableID: 3, rpidnumber: 'R2', fidateiso: TODAY, fidetails: `${SIGNED} 4fX` },
  { tableID: 4, rpidnumber: 'R3', fidateiso: TODAY, fidetails: SIGNED },
];

test.each([
  ['R1', false, 1],
  ['R1', true, undefined],
  ['R2', true, 2],
  ['R3', false, undefined],
  ['', false, undefined],
])('a report of "%s" (to be signed: %s) replaces file %s', (rp, isForSigning, id) => {
  expect(replacedOf(stored, rp, isForSigning, TODAY)).toBe(id);
});
