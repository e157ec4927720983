import { expect, test } from 'vitest';
import { replacedBy, SIGNED } from './earlier';

const [TODAY, BEFORE] = ['2026-03-02', '2026-03-01'];
const stored = [
  { tableID: 1, fiid: '', rpidnumber: 'R1', fidateiso: BEFORE, fidetails: '' },
  { tableID: 2, fiid: '', rpidnumber: 'R2', fidateiso: TODAY, fidetails: '' },
  { tableID: 3, fiid: '', rpidnumber: 'R2', fidateiso: TODAY, fidetails: `${SIGNED} 4fX` },
  { tableID: 4, fiid: '', rpidnumber: 'R3', fidateiso: TODAY, fidetails: `${SIGNED} paper client` },
  { tableID: 5, fiid: '7', rpidnumber: 'R3', fidateiso: TODAY, fidetails: '' },
  { tableID: 6, fiid: '9', rpidnumber: 'R3', fidateiso: TODAY, fidetails: `${SIGNED} paper crew` },
  { tableID: 7, fiid: '8', rpidnumber: 'R3', fidateiso: TODAY, fidetails: `Sent ${SIGNED} paper crew` },
];

test.each([
  ['R1', false, '', [1]],
  ['R1', true, '', []],
  ['R2', true, '', [2]],
  ['R3', true, `${SIGNED} paper client crew`, [6, 4, 5]],
  ['R3', true, `${SIGNED} paper crew`, [6, 5]],
  ['R3', true, `${SIGNED} other client crew`, [5]],
  ['', false, '', []],
])(
  'a report of "%s" (to be signed: %s) with the details "%s" replaces the files %s',
  (rp, isForSigning, details, ids) => {
    const replaced = replacedBy(stored, rp, details, isForSigning ? TODAY : '');
    expect(replaced.map(({ tableID }) => tableID)).toEqual(ids);
  },
);
