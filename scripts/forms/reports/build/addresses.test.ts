import { expect, test } from 'vitest';
import { textsIn } from '#core/view/texts.fixture';
import { fillCodes } from '#session/codes.fixture';
import { blankRemoval } from '#session/current';
import { blankRow, type CodeRow, type DiaryRow } from '#session/rows';
import { reportJobTemplate } from '#templates/reports/reportJobTemplate';
import { reportAddress } from './addresses';

test.each([
  ['SysParam', 'Y', '2 Quay Street'],
  ['Setting', 'Yes', '2 Quay Street'],
  ['Setting', 'No', 'The old yard'],
])('a paper has the visit’s own address where the company uses them: %s %s', (ctype, cvalue, address) => {
  fillCodes([blankRow<CodeRow>({ ctype, ccode: 'UseNewDiaryAddress', cvalue })]);
  const entry = blankRow<DiaryRow>({ ddfrom: 'The old yard', ddfadd1: '2 Quay Street' });
  expect(reportAddress('f', blankRemoval(), entry).address).toBe(address);
});

test.each([
  ['an address of its own', { ddfadd1: '2 Quay Street' }, '2 Quay Street', true],
  ['none', {}, '1 Old St', false],
])('on a paper, a visit from "Uplift" with %s', (_, own, address, isFromDiary) => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'UseNewDiaryAddress', cvalue: 'Yes' })]);
  const job = { ...blankRemoval(), rfadd1: '1 Old St', rfaccess: 'Stairs' };
  const entry = blankRow<DiaryRow>({ ddfrom: 'Uplift', ...own });
  expect(reportAddress('f', job, entry)).toEqual({ address, access: 'Stairs', isFromDiary });
});

test('a paper names the sender where the goods come from, and the receiver where they go', () => {
  fillCodes([]);
  const ends = { rname: 'Ann', remail: 'ann@here.example', rtname: 'Ben', rtemail: 'ben@there.example' };
  const paper = textsIn(reportJobTemplate({ ...blankRemoval(), ...ends }, { settings: {} }));
  expect(paper.join(' ')).toMatch(/Origin Details .*Name +Ann .*Destination Details .*Name +Ben /);
});
