import { expect, test } from 'vitest';
import { textsIn } from '#core/view/texts.fixture';
import { fillCodes } from '#session/codes.fixture';
import { blankRemoval } from '#session/current';
import { blankRow, type DiaryEntryRow, type ReferenceRow } from '#session/rows';
import { reportJobTemplate } from '#templates/reports/reportJobTemplate';
import { reportAddress } from './addresses';

test.each([
  ['SysParam', 'Y', '2 Quay Street'],
  ['Setting', 'Yes', '2 Quay Street'],
  ['Setting', 'No', 'The old yard'],
])('address fields of a diary entry are printed if the company uses them: %s %s', (ctype, cvalue, address) => {
  fillCodes([blankRow<ReferenceRow>({ ctype, ccode: 'UseNewDiaryAddress', cvalue })]);
  const entry = blankRow<DiaryEntryRow>({ ddfrom: 'The old yard', ddfadd1: '2 Quay Street' });
  expect(reportAddress('f', blankRemoval(), entry).address).toBe(address);
});

test.each([
  ['an address of its own', { ddfadd1: '2 Quay Street' }, '2 Quay Street', true],
  ['none', {}, '1 Old St', false],
])(
  'an entry from "Uplift" prints its own address, or else that of the job: %s',
  (_, ownFields, address, isFromDiary) => {
    fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'UseNewDiaryAddress', cvalue: 'Yes' })]);
    const job = { ...blankRemoval(), rfadd1: '1 Old St', rfaccess: 'Stairs' };
    const entry = blankRow<DiaryEntryRow>({ ddfrom: 'Uplift', ...ownFields });
    expect(reportAddress('f', job, entry)).toEqual({ address, access: 'Stairs', isFromDiary });
  },
);

test('a report prints the sender under the origin, and the receiver under the destination', () => {
  fillCodes([]);
  const people = { rname: 'Ann', remail: 'ann@here.example', rtname: 'Ben', rtemail: 'ben@there.example' };
  const texts = textsIn(reportJobTemplate({ ...blankRemoval(), ...people }, { settings: {} }));
  expect(texts.join(' ')).toMatch(/Origin Details .*Name +Ann .*Destination Details .*Name +Ben /);
});
