import { expect, test } from 'vitest';
import { replacedOf, SIGNED } from './earlier';

const [TODAY, BEFORE] = ['2026-03-02', '2026-03-01'];
const stored = [
  { tableID: 1, rpidnumber: 'R1', fidateiso: BEFORE, fidetails: '' },
  { tableID: 2, rpidnumber: 'R2', fidateiso: TODAY, fidetails: '' },
  { tableID: 3, rpidnumber: 'R2', fidateiso: TODAY, fidetails: `${SIGNED} 4fX` },
  { tableID: 4, rpidnumber: 'R3', fidateiso: TODAY, fidetails: `${SIGNED} paper client` },
  { tableID: 5, rpidnumber: 'R3', fidateiso: TODAY, fidetails: '' },
];

test.each([
  ['R1', false, '', 1],
  ['R1', true, '', undefined],
  ['R2', true, '', 2],
  ['R3', true, `${SIGNED} paper client crew`, 4],
  ['R3', true, `${SIGNED} paper crew`, 5],
  ['R3', true, `${SIGNED} other client crew`, 5],
  ['', false, '', undefined],
])('a report of "%s" (to be signed: %s) with the details "%s" replaces file %s', (rp, isForSigning, details, id) => {
  expect(replacedOf(stored, rp, details, isForSigning ? TODAY : '')).toBe(id);
});
